// What is owed and since when, from the documents in the books to the page.
import { expect, test } from "vitest";
import { bookRequestContext } from "../../backend/src/bookRequestContext.js";
import { database } from "../../backend/src/database.js";
import { documentsIn } from "../../backend/src/testing/documents.js";
import { inProgramDatabase } from "./programDatabase.js";
import { asOwner } from "./signedIn.js";

/**
 * Posts two invoices, a receipt and a bill straight into the owner's book, then reads the aging
 * report in the browser as of 15 March 2025. These column headings are spread into the expected
 * header row.
 */
const ages = ["Not yet due", "1–30 days past due", "31–60 days", "61–90 days", "90+ days"];

test("open invoices stand under how late they are, and open bills beside them", () =>
  asOwner(async (page) => {
    await inOwnersBook(async (legalEntityId, baseCurrencyId) => {
      const { invoice, receipt, bill } = documentsIn({ legalEntityId }, baseCurrencyId);
      const { id: customerId } = await database.customer.create({
        data: { legalEntityId, name: "Ahmad", companyName: "Ahmad & Sons", defaultCurrencyId: baseCurrencyId },
      });
      const { id: vendorId } = await database.vendor.create({ data: { legalEntityId, name: "Carpets" } });
      // Due 10 February, so 33 days late on 15 March: the 31–60 column. The receipt of 200 leaves
      // 1,000 of it open.
      await invoice({ customerId, amount: 1200, day: "2025-01-10", due: "2025-02-10" });
      // Without a due date the invoice's own day counts, which makes it 14 days late.
      await invoice({ customerId, amount: 300, day: "2025-03-01" });
      await receipt({ customerId, amount: 200, day: "2025-03-02" });
      await bill({ vendorId, amount: 75, day: "2025-03-01" });
    });

    await page.goto("/gl/reports?tab=aging");
    const day = page.getByLabel("As of", { exact: true });
    await day.fill("2025-03-15");
    await day.press("Enter");
    const lines = async () => {
      const rows = await page.getByRole("row").allInnerTexts();
      // Empty cells vanish here, so a line does not show in which age column its amount stands;
      // the totals row, with its zeros, does.
      return rows.map((text) => text.split(/[\n\t]+/).filter(Boolean)).filter((cells) => cells.length > 1);
    };
    await expect.poll(lines).toEqual([
      ["Row number", "Customer", "Document", "Due", ...ages, "Open"],
      ["1", "Ahmad & Sons", "INV-1", "10 Feb 2025", "1,000.00", "1,000.00"],
      ["2", "Ahmad & Sons", "INV-2", "1 Mar 2025", "300.00", "300.00"],
      ["2 rows", ...["0.00", "300.00", "1,000.00", "0.00", "0.00", "1,300.00"].map((sum) => `USD ${sum}`)],
    ]);
    await page.getByText("Payables").click();
    // The bill was the fourth document made, hence BILL-4.
    await expect
      .poll(async () => (await lines())[1])
      .toEqual(["1", "Carpets", "BILL-4", "1 Mar 2025", "75.00", "75.00"]);
  }));

/**
 * Runs the work inside the book's request context, with the primary book of lowest id and its
 * legal entity also as root.
 */
function inOwnersBook(work: (legalEntityId: number, baseCurrencyId: number) => Promise<void>) {
  return inProgramDatabase(async () => {
    const { id: bookId, legalEntity } = await database.accountingBook.findFirstOrThrow({
      where: { isPrimary: true },
      include: { legalEntity: true },
      orderBy: { id: "asc" },
    });
    const scope = { bookId, legalEntityId: legalEntity.id, rootLegalEntityId: legalEntity.id };
    await bookRequestContext.run(scope, () => work(legalEntity.id, legalEntity.baseCurrencyId ?? 0));
  });
}
