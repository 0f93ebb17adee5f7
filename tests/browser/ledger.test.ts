// The first hour with new books, in English and in Dari: from registering to a printed trial balance.
import { mkdirSync, mkdtempSync, readdirSync, readFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import ExcelJS from "exceljs";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { inFreshDatabase } from "../../backend/src/testing/freshDatabase.js";
import { startApi } from "../../scripts/apiServer.mjs";
import { firstOwnerInvitation } from "../../scripts/firstOwner.mjs";
import { freePort } from "../../scripts/freePort.mjs";
import { inBrowser } from "./browser.js";

/**
 * Takes the English text as key and gives it in the language of the screen. Names in braces are
 * filled from `values`.
 */
type Say = (text: string, values?: Record<string, string>) => string;

// The same steps run once per language, each time with a database and a server of their own, which
// is why the test gets two minutes.
test.each([
  { language: "en", locale: "en-US", direction: "ltr" },
  { language: "fa-AF", locale: "fa-AF", direction: "rtl" },
])(
  "a new company keeps its books in $language, from the first account to the trial balance on paper",
  { timeout: 120_000 },
  (given) =>
    inNewProgram(given.locale, async (page, firstPath) => {
      const say = wordsOf(given.language);
      const button = (text: string) => page.getByRole("button", { name: say(text), exact: true });
      // Waits for the heading of the new page, so that the next step does not act on the page
      // being left.
      const goTo = async (text: string) => {
        await page
          .getByRole("link", { name: say(text), exact: true })
          .first()
          .click();
        await page.getByRole("heading", { name: say(text), exact: true, level: 1 }).waitFor();
      };
      const press = async (keys: string) => {
        for (const key of keys.split(" ")) await page.keyboard.press(key);
      };
      /** From the first key on, as a clerk writes who never reaches for the mouse. */
      const writeJournal = async (description: string, lines: [account: string, debit: string, credit: string][]) => {
        // The entry is opened through the search for commands, whose names are translated too.
        await press("Control+k");
        await page.keyboard.type(say("New journal entry"));
        await press("Enter");
        await page.getByRole("dialog", { name: say("New journal entry") }).waitFor();
        await press("Tab");
        await page.keyboard.type(description);
        // Tab leads from the description, or from the last credit, to the account of the next
        // line. With "inter", "1250.50" and "", two Tabs pass over the memo to the debit, one more
        // goes to the credit, and the empty text types nothing.
        for (const [account, debit, credit] of lines) {
          await press("Tab");
          await page.keyboard.type(account);
          await press("Tab Tab");
          await page.keyboard.type(debit);
          await press("Tab");
          await page.keyboard.type(credit);
        }
        await press("Control+Enter");
        // The message shows that the server has taken the entry, so its number can be looked for
        // afterwards.
        await page.getByText(say("Journal saved as draft")).first().waitFor();
      };
      // Pages behind other tabs are still there.
      const row = (text: string) => page.getByRole("row", { name: new RegExp(text) }).filter({ visible: true });
      // The number is matched anywhere in the row, so "JE-1" would also find "JE-10". This test
      // writes only three entries.
      const openEntry = async (number: string) => {
        await goTo("Journal entries");
        await row(number).click();
        await page.getByRole("heading", { name: number }).waitFor();
      };
      // Does not wait for the outcome, because it differs: callers look for "Reverse" after
      // success, or for the message about the locked period.
      const post = async () => {
        await button("Post").click();
        await page
          .getByRole("alertdialog")
          .getByRole("button", { name: say("Post journals") })
          .click();
      };

      await page.goto(firstPath);
      await page.getByLabel(say("Your name")).fill("Farida Rahimi");
      await page.getByLabel(say("Password"), { exact: true }).fill("Lapis-and-ledger-1405");
      await press("Enter");
      await page.getByLabel(say("Company name")).fill("Lajward Trading");
      await page.getByLabel(say("Business type")).click();
      await page.getByRole("option", { name: say("Supermarket") }).click();
      await button("Next").click();
      await page.getByRole("combobox", { name: say("Base currency") }).fill("AFN");
      await press("Enter");
      await button("Next").click();
      await button("Open the books").click();
      // The tour appears on this page, and it has to be closed before the links beneath can be
      // used.
      await page.waitForURL(({ pathname }) => pathname === "/gl/journals");
      expect(await page.locator("html").getAttribute("dir")).toBe(given.direction);
      await page.getByRole("dialog", { name: say("Take a quick tour?") }).waitFor();
      await press("Escape");

      await goTo("Chart of accounts");
      await button("New account").click();
      // The new account opens with the focus in its code, so typing can start without a click.
      await page.keyboard.type("6160");
      await press("Tab");
      await page.keyboard.type("Internet");
      await page.getByRole("combobox", { name: say("Type") }).click();
      await page.getByRole("option", { name: say("Expense"), exact: true }).click();
      await press("Control+Enter");
      await row("6160").waitFor();

      // "inter" finds the account 6160 that has just been made, so the entry debits Internet and
      // credits 1000, the cash, with 1,250.50.
      await writeJournal("Internet for December", [
        ["inter", "1250.50", ""],
        ["1000", "", "1250.50"],
      ]);
      await openEntry("JE-1");
      await post();
      await button("Reverse").waitFor();

      await goTo("Trial balance");
      // From the total of the account down to its entries, and from there to the entry itself,
      // which is then reversed. The reversal becomes JE-2.
      await row("6160.*1,250.50").click();
      await row("JE-1.*1,250.50").click();
      await button("Reverse").click();
      await press("Control+Enter");
      await openEntry("JE-2");
      await post();
      await button("Reverse").waitFor();

      // Written while the period is still open and locked out afterwards, so that it is the
      // posting that is refused, not the writing.
      await writeJournal("Too late", [
        ["inter", "5", ""],
        ["1000", "", "5"],
      ]);
      await goTo("Trial balance");
      await page.getByText(say("Period locks")).click();
      await button("Lock period").click();
      await button("Unlock period").waitFor();
      await openEntry("JE-3");
      await post();
      // The current month, as "2026-01" from "2026-01-05T08:00:00.000Z".
      const period = new Date().toISOString().slice(0, 7);
      await page
        .getByText(say("Period {name} is locked", { name: period }))
        .first()
        .waitFor();

      await goTo("Trial balance");
      // JE-1 and its reversal give 1,250.50 on both sides. The 5 of JE-3 must not show, as that
      // entry was never posted.
      await row("6160.*1,250.50.*1,250.50").waitFor();
      const waitForFile = page.waitForEvent("download");
      await button("Download").click();
      await page.getByRole("menuitem", { name: say("Excel") }).click();
      const sheet = await readSheet(await (await waitForFile).path());
      // The heading row is left out. Amounts must be numbers with which a sheet can reckon, not
      // formatted text. The type is translated, so any text is accepted there.
      expect(sheet.slice(1)).toEqual([
        ["1000", "Cash", expect.any(String), 1250.5, 1250.5, 0],
        ["6160", "Internet", expect.any(String), 1250.5, 1250.5, 0],
      ]);

      await button("Print").click();
      // The flag is set by the script that replaces `print`, so from here on the print view is
      // ready to be read.
      await expect.poll(() => page.evaluate(() => Reflect.has(globalThis, "isPrinting"))).toBe(true);
      await page.emulateMedia({ media: "print" });
      // `innerText` leaves out what the styles hide, so with print media it holds just what would
      // reach the paper.
      const paper = await page.locator("body").innerText();
      expect(paper).toContain("Lajward Trading");
      expect(paper).toContain(say("Trial balance"));
      // Both accounts together: 2 × 1,250.50.
      expect(paper).toContain("AFN 2,501.00");
      // The name of another page stands in the navigation, which does not belong on paper.
      expect(paper).not.toContain(say("Chart of accounts"));
      expect((await page.pdf()).subarray(0, 5).toString()).toBe("%PDF-");
    }),
);

/**
 * ExcelJS counts rows and cells from one and leaves index 0 empty, so both are cut by one. A
 * workbook without sheets gives an empty list.
 */
async function readSheet(path: string): Promise<unknown[][]> {
  const workbook = new ExcelJS.Workbook();
  await workbook.xlsx.readFile(path);
  const rows = workbook.worksheets[0]?.getSheetValues() ?? [];
  return rows.slice(1).map((cells) => (Array.isArray(cells) ? cells.slice(1) : []));
}

/**
 * Gives `work` a program that nobody has used yet, with its own database, data folder and port,
 * and the path at which the first owner begins. The server is stopped inside the callback, while
 * its database is still there, even when the test fails.
 */
async function inNewProgram(locale: string, work: (page: Page, firstPath: string) => Promise<void>): Promise<void> {
  await inFreshDatabase(async (databaseUrl) => {
    const dataRoot = mkdtempSync(join(tmpdir(), "kelo-test-files-"));
    mkdirSync(join(dataRoot, "logs"));
    const invitation = await firstOwnerInvitation(databaseUrl, { KELO_OWNER_SETUP_EMAIL: "owner@test.local" });
    const api = await startApi({
      databaseUrl,
      authSecret: process.env.AUTH_SECRET ?? "",
      port: await freePort(),
      dataRoot,
      environment: { ...process.env, ...invitation?.environment, NODE_ENV: "test" },
      removeAfter: dataRoot,
    });
    try {
      await inBrowser(
        async (page) => {
          // Has to come before `work` opens its first page. It then runs on each load, ahead of
          // the page's own scripts.
          await page.addInitScript(holdWhilePrinting);
          await work(page, invitation?.path ?? "/");
        },
        {
          baseURL: api.address,
          locale,
          reducedMotion: "reduce",
        },
      );
    } finally {
      await api.stop();
    }
  });
}

/** A browser holds the page still while its print dialog is open. Here none opens, so what comes after it is put off. */
const holdWhilePrinting = `
  const { setTimeout } = window;
  window.print = () => {
    window.isPrinting = true;
    window.setTimeout = (work) => setTimeout(work, 20_000);
  };
`;

/** What the program's English texts are in the language of the screen. */
function wordsOf(language: string): Say {
  const folder = `src/i18n/translations/${language}`;
  // English needs no files, because each text is its own key.
  const files = language === "en" ? [] : readdirSync(folder).map((name) => readFileSync(join(folder, name), "utf8"));
  const texts: Record<string, string> = Object.assign({}, ...files.map((file) => JSON.parse(file)));
  // A text without translation stays English. "Period {name} is locked" with the name "2026-01"
  // becomes "Period 2026-01 is locked", and a name without a value becomes nothing.
  return (text, values = {}) => (texts[text] ?? text).replace(/\{(\w+)\}/g, (_, name: string) => values[name] ?? "");
}
