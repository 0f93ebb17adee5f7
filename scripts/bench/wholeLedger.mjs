// @ts-check
// A company that has posted for three years: a million lines, and how long its reports take. Last in the alphabet, so that the
// other rows are measured without it.
import { execFileSync } from "node:child_process";
import { jsonBody, makeOwner } from "../benchOwner.mjs";
import { withConnection } from "../databaseConnection.mjs";
import { Problem } from "../problem.mjs";
import { step } from "../progress.mjs";

const journalCount = 333_334;
const linesPerJournal = 3;
const days = 1095;
const accountCount = 100;
const firstDay = "2023-01-01";
const lastDay = "2025-12-30";

/** @param {import("../bench.mjs").BenchedProgram} program @param {import("../bench.mjs").Row} row */
export async function measure(program, row) {
  /** @type {(path: string, options: object) => Promise<any>} */
  const ask = async (path, options) => {
    const answer = await fetch(`${program.address}${path}`, options);
    if (!answer.ok) throw new Problem(`${path} answered ${answer.status}: ${await answer.text()}`);
    return answer.json();
  };
  const owner = await makeOwner(program.address, program.databaseUrl);
  const { token } = await ask("/auth/login", jsonBody(owner));
  const read = (/** @type {string} */ path) => ask(path, { headers: { Authorization: `Bearer ${token}` } });
  const milliseconds = (/** @type {string} */ path) => best(() => read(path));

  const { largestAccountId, bareSum } = await withConnection(program.databaseUrl, async (connection) => {
    await step("Posting a million journal lines", (report) => fillLedger(connection, report));
    const [{ accountId }] = await connection.query(
      "SELECT accountId FROM JournalLine GROUP BY accountId ORDER BY COUNT(*) DESC LIMIT 1",
    );
    const sum = `SELECT line.accountId, SUM(line.debit), SUM(line.credit)
      FROM JournalEntry AS entry JOIN JournalLine AS line ON line.entryId = entry.id
      WHERE entry.status = 'posted' AND entry.postingDate < '2026-01-01' GROUP BY line.accountId`;
    return { largestAccountId: accountId, bareSum: await best(() => connection.query(sum)) };
  });

  const trialBalance = await milliseconds("/gl/trial-balance?fromDate=2024-03-21&toDate=2025-12-30");
  row("Trial balance of 1,000,000 lines", trialBalance, "ms");
  row("The same against their bare SQL sum", trialBalance / bareSum, "times");
  const kilobytes = execFileSync("ps", ["-o", "rss=", "-p", String(program.apiProcessId)], { encoding: "utf8" });
  row("Memory of the API server after it", Number(kilobytes) / 1024, "MB");

  const ledger = `/gl/accounts/${largestAccountId}/rorovi?toDate=2025-12-31&pageSize=100`;
  row("First page of its largest account", await milliseconds(ledger), "ms");
  for (const [name, day] of [
    ["A page in the middle", "2024-07-01"],
    ["The last page", lastDay],
  ]) {
    const cursor = await cursorOn(program.databaseUrl, largestAccountId, String(day), (await read(ledger)).nextCursor);
    row(`${name} of that account`, await milliseconds(`${ledger}&cursor=${cursor}`), "ms");
  }

  const register = "/gl/journals?register=1&pageSize=20";
  row("First page of the register of its journals", await milliseconds(register), "ms");
  row("Last page of that register", await milliseconds(`${register}&page=1000000000`), "ms");
}

/** The shortest of some runs, in milliseconds: the others waited for something else. */
async function best(/** @type {() => Promise<unknown>} */ work) {
  const runs = [];
  for (let run = 0; run < 5; run += 1) {
    const startedAt = performance.now();
    await work();
    runs.push(performance.now() - startedAt);
  }
  return Math.min(...runs);
}

/**
 * Straight into the tables, in the base currency and a foreign one. A tenth of all lines lies on one account.
 * @param {import("mariadb").Connection} connection
 * @param {(howFar: string) => void} report
 */
async function fillLedger(connection, report) {
  const [company] = await connection.query(
    "SELECT id, organizationId, baseCurrencyId FROM LegalEntity ORDER BY id LIMIT 1",
  );
  const [foreign] = await connection.query("SELECT id FROM Currency WHERE organizationId = ? AND id <> ? LIMIT 1", [
    company.organizationId,
    company.baseCurrencyId,
  ]);
  await connection.query("SET SESSION cte_max_recursion_depth = 1000000");
  const numbers = (/** @type {number} */ from, /** @type {number} */ to) =>
    `WITH RECURSIVE number AS (SELECT ${from} AS n UNION ALL SELECT n + 1 FROM number WHERE n < ${to})`;
  await connection.query(
    `INSERT INTO Account (legalEntityId, code, name, type, updatedAt)
     ${numbers(1, accountCount)} SELECT ?, CONCAT('9', n + 1000), CONCAT('Bench ', n),
       ELT(1 + n % 5, 'asset', 'liability', 'revenue', 'expense', 'equity'), NOW(3) FROM number`,
    [company.id],
  );
  const [{ account }] = await connection.query("SELECT MIN(id) AS account FROM Account WHERE name = 'Bench 1'");
  const [{ last }] = await connection.query("SELECT COALESCE(MAX(id), 0) AS last FROM JournalEntry");

  const batch = 10_000;
  for (let from = 1; from <= journalCount; from += batch) {
    const to = Math.min(journalCount, from + batch - 1);
    await connection.query(
      `INSERT INTO JournalEntry
         (id, legalEntityId, entryNumber, status, postingDate, referenceType, referenceId, postedAt, updatedAt)
       ${numbers(from, to)} SELECT ? + n, ?, CONCAT('BENCH-', n), 'posted', DATE_ADD(?, INTERVAL n * ${days} DIV ${journalCount + 1} DAY),
         IF(n % 2, 'arInvoice', 'apBill'), n, NOW(3), NOW(3) FROM number`,
      [last, company.id, firstDay],
    );
    // One debit, and two credits that make it up.
    await connection.query(
      `INSERT INTO JournalLine (entryId, accountId, currencyId, fxRate, debit, credit)
       ${numbers(from, to)} SELECT ? + n, ? + IF(line = 0 AND n % 3 = 0, 0, (n * 7 + line * 31) % ${accountCount}),
         IF(n % 5, ?, ?), IF(n % 5, NULL, 0.014285714286),
         IF(line = 0, n % 9000 + 100.37, 0), ELT(1 + line, 0, 50.12, n % 9000 + 50.25)
       FROM number JOIN (SELECT 0 AS line UNION ALL SELECT 1 UNION ALL SELECT 2) AS sides`,
      [last, account, company.baseCurrencyId, foreign.id],
    );
    report(`${((to * linesPerJournal) / 1_000_000).toFixed(2)} million`);
  }
  await connection.query("ANALYZE TABLE Account, JournalEntry, JournalLine, account_total");
}

/**
 * The cursor of a page that begins within a day: the client gets them only from page to page.
 * @param {string} databaseUrl
 * @param {number} accountId
 * @param {string} day
 * @param {string} cursor
 */
async function cursorOn(databaseUrl, accountId, day, cursor) {
  const [line] = await withConnection(databaseUrl, (connection) =>
    connection.query(
      "SELECT id, postingDate FROM JournalLine WHERE accountId = ? AND postingDate = ? ORDER BY id LIMIT 1",
      [accountId, new Date(day)],
    ),
  );
  const scope = JSON.parse(Buffer.from(cursor, "base64url").toString());
  return Buffer.from(JSON.stringify({ ...scope, id: line.id, at: line.postingDate.toISOString() })).toString(
    "base64url",
  );
}
