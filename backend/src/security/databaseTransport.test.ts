// When a database connection must prove itself, and what its address then says.
import { afterEach, expect, test, vi } from "vitest";
import { mysqlConnectionOptions, secureDatabaseUrl } from "./databaseTransport.js";

const address = "mysql://kelo:p%40ss@db.example:3307/books";
const strict = `${address}?sslcert=%2Fca.pem&sslaccept=strict`;
const production = { NODE_ENV: "production" };
const reasonOf = (work: () => unknown) => {
  try {
    return work();
  } catch (error) {
    return error instanceof Error ? error.message : error;
  }
};

afterEach(() => vi.unstubAllEnvs());

test.each<[string, Record<string, string>, string, string]>([
  ["a company's own server", {}, address, address],
  ["the desktop in production", { ...production, KELO_DESKTOP_CHILD: "1" }, address, address],
  ["production without a certificate", production, address, "Verified database TLS requires a CA certificate"],
  [
    "a desktop told to be strict",
    { KELO_DB_TLS_REQUIRED: "1" },
    address,
    "Verified database TLS requires a CA certificate",
  ],
  ["production with the operator's certificate", { ...production, KELO_DB_TLS_CA_FILE: " /ca.pem " }, address, strict],
  [
    "an address that would accept any server",
    production,
    `${address}?sslcert=/ca.pem&sslaccept=accept_invalid_certs`,
    strict,
  ],
  [
    "a certificate somewhere",
    { KELO_DB_TLS_CA_FILE: "ca.pem" },
    address,
    "KELO_DB_TLS_CA_FILE must be an absolute path",
  ],
])("the address for %s", (_name, environment, given, expected) => {
  for (const [name, value] of Object.entries(environment)) vi.stubEnv(name, value);
  expect(reasonOf(() => secureDatabaseUrl(given))).toBe(expected);
});

test("an address is read to the letter, and no statement may follow another", () => {
  expect(mysqlConnectionOptions("mysql://a%3Ab:c%2Fd@[::1]/my%20books")).toMatchObject({
    ...{ host: "::1", port: 3306, user: "a:b", password: "c/d", database: "my books" },
    ...{ multipleStatements: false, permitLocalInfile: false },
  });
});
