// @ts-check
// An owner with every right there is, for figures that need somebody signed in.
import { randomUUID } from "node:crypto";
import bcrypt from "bcrypt";
import { withConnection } from "./databaseConnection.mjs";

/** @returns {Promise<{ email: string, password: string }>} what signs the owner in */
export async function makeOwner(/** @type {string} */ address, /** @type {string} */ databaseUrl) {
  const password = randomUUID();
  // The first attempt to sign in makes the organisation and its roles.
  await fetch(`${address}/auth/login`, jsonBody({ email: "nobody", password }));
  const email = `${randomUUID()}@bench.example`;
  await withConnection(databaseUrl, async (connection) => {
    const { insertId } = await connection.query(
      `INSERT INTO User (organizationId, email, name, passwordHash, updatedAt)
       SELECT id, ?, 'Owner', ?, NOW(3) FROM Organization LIMIT 1`,
      [email, bcrypt.hashSync(password, 12)],
    );
    const role = "SELECT ?, id FROM Role WHERE name = 'owner'";
    await connection.query(`INSERT INTO UserRole (userId, roleId) ${role}`, [insertId]);
  });
  return { email, password };
}

export function jsonBody(/** @type {object} */ body) {
  // A browser would get a cookie, and this looks like one otherwise.
  const headers = { "Content-Type": "application/json", "X-Kelo-Client-Platform": "desktop" };
  return { method: "POST", headers, body: JSON.stringify(body) };
}
