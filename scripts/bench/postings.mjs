// @ts-check
// Journals on their way into the ledger, through the same service as everybody's, against the bare work of the database.
import { tmpdir } from "node:os";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { inCheckout } from "../checkout.mjs";
import { withConnection } from "../databaseConnection.mjs";

const seconds = 5;

/** @param {import("../bench.mjs").BenchedProgram} program @param {import("../bench.mjs").Row} row */
export async function measure({ databaseUrl, authSecret }, row) {
  const settings = {
    DATABASE_URL: databaseUrl,
    AUTH_SECRET: authSecret,
    KELO_AUDIT_DATA_DIR: join(tmpdir(), "kelo-bench"),
  };
  Object.assign(process.env, settings);
  const { disconnectDatabase } = await load("database.js");
  const { ensureFullSetup } = await load("services/frame/setup.service.js");
  const { getAccounts } = await load("services/ledger/chartOfAccounts.service.js");
  const { createJournal } = await load("services/ledger/gl.service.js");
  const { updatePolicy } = await load("services/controls/anomalyDetection.service.js");
  const { legalEntityId } = await ensureFullSetup();
  // Measured at night or on a Friday, every journal would be put on the list of unusual ones.
  await updatePolicy({ legalEntityId, businessHoursStart: 0, businessHoursEnd: 24, flagWeekends: false });
  const [debited, credited] = await getAccounts({ legalEntityId });
  const post = (lineCount = 2) => {
    const lines = Array.from({ length: lineCount }, (_, index) =>
      index % 2 === 0 ? { accountId: debited.id, debit: 1 } : { accountId: credited.id, credit: 1 },
    );
    return createJournal({ legalEntityId, lines, postNow: true });
  };

  // Once for nothing, so that what is measured runs warm.
  await perSecond(1, () => post());
  const alone = await perSecond(1, () => post());
  const bare = await withConnection(databaseUrl, async (connection) => {
    const [company] = await connection.query("SELECT id, baseCurrencyId FROM LegalEntity WHERE id = ?", [
      legalEntityId,
    ]);
    return perSecond(1, () => insertJournal(connection, company, [debited.id, credited.id]));
  });
  row("Journals of two lines, posted by one person", alone, "a second");
  row("Time for one, against its rows in plain SQL", bare / alone, "times");
  row("Posted by eight people at once, against one", (await perSecond(8, () => post())) / alone, "times");
  const startedAt = performance.now();
  await post(10_000);
  row("One journal of 10,000 lines", (performance.now() - startedAt) / 1000, "s");
  await disconnectDatabase();
}

/** @param {number} people @param {() => Promise<unknown>} work */
async function perSecond(people, work) {
  const until = performance.now() + seconds * 1000;
  let done = 0;
  const one = async () => {
    for (; performance.now() < until; done += 1) await work();
  };
  await Promise.all(Array.from({ length: people }, one));
  return done / seconds;
}

/**
 * @param {import("mariadb").Connection} connection
 * @param {{ id: number, baseCurrencyId: number }} company
 * @param {number[]} accountIds
 */
async function insertJournal(connection, { id, baseCurrencyId }, [debited, credited]) {
  await connection.beginTransaction();
  const { insertId } = await connection.query(
    `INSERT INTO JournalEntry (legalEntityId, entryNumber, status, postingDate, postedAt, updatedAt)
     VALUES (?, UUID(), 'posted', NOW(3), NOW(3), NOW(3))`,
    [id],
  );
  await connection.query(
    "INSERT INTO JournalLine (entryId, accountId, currencyId, debit, credit) VALUES (?, ?, ?, 1, 0), (?, ?, ?, 0, 1)",
    [insertId, debited, baseCurrencyId, insertId, credited, baseCurrencyId],
  );
  await connection.commit();
}

/** @returns {Promise<any>} */
function load(/** @type {string} */ module) {
  return import(pathToFileURL(inCheckout("dist", "backend", "src", module)).href);
}
