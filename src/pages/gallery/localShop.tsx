// A small shop that lives in the browser alone, for demonstrations that must work without a server.
import { createContext, type ReactNode, useContext, useMemo, useRef, useState } from "react";
import { isRecord } from "../../../lib/isRecord.js";
import { translate } from "../../i18n/useTranslate.js";
import { parseJson, readStored, writeStored } from "../../lib/browserStorage.js";
import { noticeId } from "../../lib/notices.js";

/**
 * Keeps products, customers, safes and invoices in browser storage and sells from them. A provider
 * reads the stored shop once and hands it down through a context, together with two functions that
 * change it. Both go through one reducer, which checks a sale completely before it builds the next
 * state; only then is the result kept, stored and drawn. A refused sale therefore leaves no trace,
 * and its error reaches the caller.
 */
type Balances = Record<string, number>;
export type LocalProduct = { id: string; name: string; stockQuantity: number; unitPrice?: number };
export type LocalInvoiceRequest = {
  customerId: string;
  currency?: string;
  issueDate: string;
  dueDate?: string | null;
  lines: readonly { productId: string; quantity: number; unitPrice: number }[];
  /**
   * Only true counts as paid; left out, the invoice is "sent" and the customer owes it.
   */
  isPaid?: boolean;
  method?: string;
};
export type LocalInvoice = {
  id: string;
  invoiceNumber: string;
  customerId: string;
  currency: string;
  issueDate: string;
  dueDate: string | null;
  status: "paid" | "sent";
  total: number;
  lines: readonly { productId: string; quantity: number; unitPrice: number; lineTotal: number }[];
  payment: { method: string; receivedTo: "safe"; receivedAt: string } | null;
  createdAt: string;
};
export type LocalShopState = {
  products: readonly LocalProduct[];
  customers: readonly { id: string; name?: string; balance: Balances }[];
  /**
   * Money received, one sum for each currency code; sums of different currencies are never added
   * together.
   */
  safes: Balances;
  /** The newest first. */
  invoices: readonly LocalInvoice[];
  nextInvoiceSeq: number;
};
type LocalShopChange =
  | { type: "SEED_PRODUCTS"; products?: readonly LocalProduct[] }
  | { type: "CREATE_INVOICE"; invoice: LocalInvoiceRequest };

/** Throws what the person should read when the invoice cannot be; nothing has changed then. */
export function localShopReducer(state: LocalShopState, change: LocalShopChange): LocalShopState {
  if (change.type === "SEED_PRODUCTS") return { ...state, products: change.products ?? [] };
  if (change.type !== "CREATE_INVOICE") return state;
  const { customerId, currency = "USD", issueDate, dueDate = null, isPaid, method = "cash" } = change.invoice;
  // Rounded line by line, so that the line totals shown add up to the invoice total: 3 × 0.1 gives
  // 0.3 and not 0.30000000000000004.
  const lines = change.invoice.lines.map((line) => ({ ...line, lineTotal: exact(line.quantity * line.unitPrice) }));
  // Gives 0 for a product that is on no line, which is why the same function can lower the stock
  // of all products below. Ids are compared as text, so 1 and "1" are the same product.
  const soldOf = ({ id }: LocalProduct) =>
    lines.filter(({ productId }) => String(productId) === String(id)).reduce((sum, line) => sum + line.quantity, 0);
  for (const { productId, quantity } of lines) {
    const product = state.products.find(({ id }) => String(id) === String(productId));
    if (!product) throw new Error(translate("Product not found"));
    // Asked this way round so that NaN is refused too; `quantity <= 0` would let it through.
    if (!(quantity > 0)) throw new Error(translate("Quantity must be > 0"));
    // All lines of the product together: each alone might still find enough.
    if (soldOf(product) > product.stockQuantity) {
      throw new Error(translate("Not enough stock for {name}", { name: product.name }));
    }
  }
  const total = exact(lines.reduce((sum, { lineTotal }) => sum + lineTotal, 0));
  // Changes one currency and copies the others. A currency not seen before starts from 0.
  const added = (balances: Balances) => ({ ...balances, [currency]: exact((balances[currency] ?? 0) + total) });
  const now = new Date().toISOString();
  // The number is padded to four digits but never cut: 7 becomes INV-0007, 10000 becomes
  // INV-10000.
  const invoice: LocalInvoice = {
    id: noticeId(),
    invoiceNumber: `INV-${String(state.nextInvoiceSeq).padStart(4, "0")}`,
    ...{ customerId, currency, issueDate, dueDate, total, lines },
    status: isPaid === true ? "paid" : "sent",
    payment: isPaid === true ? { method, receivedTo: "safe", receivedAt: now } : null,
    createdAt: now,
  };
  // The total goes to one place only: into the safe when paid, otherwise onto the customer's
  // balance.
  return {
    products: state.products.map((product) => ({ ...product, stockQuantity: product.stockQuantity - soldOf(product) })),
    customers: state.customers.map((customer) =>
      isPaid !== true && customer.id === customerId ? { ...customer, balance: added(customer.balance) } : customer,
    ),
    safes: isPaid === true ? added(state.safes) : state.safes,
    invoices: [invoice, ...state.invoices],
    nextInvoiceSeq: state.nextInvoiceSeq + 1,
  };
}

const storageKey = "kelo.localShop.v1";
type LocalShop = {
  state: LocalShopState;
  seedProducts: (products?: readonly LocalProduct[]) => void;
  createInvoice: (invoice: LocalInvoiceRequest) => void;
};
const LocalShopContext = createContext<LocalShop | null>(null);

export function LocalShopProvider({ first, children }: { first?: Partial<LocalShopState>; children: ReactNode }) {
  const [state, setState] = useState(() => readShop(first));
  // Two sales in one moment must not get the same number.
  const latest = useRef(state);
  // Made anew only when the state changes, so a redraw of the parent alone does not redraw
  // everyone who reads the context.
  const shop = useMemo(() => {
    const apply = (change: LocalShopChange) => {
      // Starts from the ref, because `state` stays old until the next redraw: of two sales at
      // number 7, the second already finds 8 here. If the reducer throws, none of the three lines
      // takes effect.
      latest.current = localShopReducer(latest.current, change);
      writeStored(storageKey, JSON.stringify(latest.current));
      setState(latest.current);
    };
    return {
      state,
      // Replaces the whole list; called without products it empties it.
      seedProducts: (products?: readonly LocalProduct[]) => apply({ type: "SEED_PRODUCTS", products }),
      createInvoice: (invoice: LocalInvoiceRequest) => apply({ type: "CREATE_INVOICE", invoice }),
    };
  }, [state]);
  return <LocalShopContext value={shop}>{children}</LocalShopContext>;
}

export function useLocalShop(): LocalShop {
  const shop = useContext(LocalShopContext);
  // Null is the context's default, so it can only mean that no provider stands above.
  if (!shop) throw new Error("useLocalShop needs a LocalShopProvider above it.");
  return shop;
}

function readShop(first: Partial<LocalShopState> = {}): LocalShopState {
  const stored = parseJson(readStored(storageKey));
  const empty = { products: [], customers: [], safes: {}, invoices: [], nextInvoiceSeq: 1 };
  // Later spreads win, key by key: what is stored beats `first`, and `first` beats the empty shop.
  // A stored `products` replaces the given list whole, it is not merged with it. Anything stored
  // that is not a record is passed over.
  return { ...empty, ...first, ...(isRecord(stored) ? stored : {}) };
}

/** Without the dust of binary fractions. */
function exact(amount: number): number {
  // Fourteen digits in all, not after the point: 0.30000000000000004 becomes 0.3.
  return Number(amount.toPrecision(14));
}
