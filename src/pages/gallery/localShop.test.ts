// The demonstration shop sells what it has, and no more.
import { expect, test } from "vitest";
import { type LocalInvoiceRequest, type LocalShopState, localShopReducer } from "./localShop.js";

/**
 * Checks the reducer alone, without a provider or storage. Every sale starts from this one shop or
 * from a state made out of it, which works because the reducer returns a new state and leaves the
 * given one as it was.
 */
const shop: LocalShopState = {
  products: [{ id: "1", name: "Lamp", stockQuantity: 5 }],
  customers: [{ id: "a", balance: {} }],
  safes: {},
  invoices: [],
  nextInvoiceSeq: 7,
};
/**
 * Each quantity becomes a line of its own for the same lamp. `more` is spread last, so it can
 * replace any default.
 */
const sell = (state: LocalShopState, quantities: number[], more: Partial<LocalInvoiceRequest> = {}) =>
  localShopReducer(state, {
    type: "CREATE_INVOICE",
    invoice: {
      ...{ customerId: "a", currency: "EUR", issueDate: "2026-12-26" },
      lines: quantities.map((quantity) => ({ productId: "1", quantity, unitPrice: 0.1 })),
      ...more,
    },
  });

// Plain addition of 0.1 and 0.2 gives 0.30000000000000004, so 0.3 also proves the rounding. Stock
// goes 5 - 3 - 1 = 1.
test("invoices get consecutive numbers, take from the stock, and are owed until they are paid", () => {
  const first = sell(shop, [1, 2]);
  expect(first.customers[0]?.balance).toEqual({ EUR: 0.3 });
  const second = sell({ ...first, nextInvoiceSeq: 10_000 }, [1], { isPaid: true });
  expect(second.invoices.map(({ invoiceNumber, status }) => [invoiceNumber, status])).toEqual([
    ["INV-10000", "paid"],
    ["INV-0007", "sent"],
  ]);
  expect([second.safes, second.products[0]?.stockQuantity]).toEqual([{ EUR: 0.1 }, 1]);
});

// In the second case each 3 fits into the stock of 5; only their sum of 6 does not.
test.each([
  [[6], "Not enough stock for Lamp"],
  [[3, 3], "Not enough stock for Lamp"],
  [[0], "Quantity must be > 0"],
])("a sale of %j is refused", (quantities, reason) => expect(() => sell(shop, quantities)).toThrow(reason));
