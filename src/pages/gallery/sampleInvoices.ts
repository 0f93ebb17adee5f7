// Invoices as a trading company has them, in any number, the same each time.
import { dayMilliseconds } from "../../../lib/durations.js";
import type { DocumentStatus } from "../../design-system/Status.js";
import { addDays } from "../../lib/calendarDays.js";

/**
 * Makes invoices by arithmetic from their position alone, so the same count gives the same list
 * each time. The status is worked out after the due date, because lateness depends on it, and what
 * is still owed follows from the status.
 */
export type SampleInvoice = {
  id: number;
  number: string;
  date: string;
  customer: string;
  reference: string;
  due: string;
  status: DocumentStatus;
  total: number;
  stillOwed: number;
  currencyCode: string;
};

const customers = [
  "Hotak Solar Installations",
  "Walk-in: Jawid Amin",
  "Bamyan Potato Growers",
  "Shafaq Eye Clinic",
  "Zurmati Brothers",
  "Herat Saffron House",
  "Dehsabz Brick Works",
  "Khair Khana Hardware",
  "Pamir Tea and Grocery",
  "Wardak Dairy Cooperative",
  "Sadaf Tailoring",
  "Balkh Cotton Mills",
  "Istalif Pottery Union",
  "Nangarhar Olive Farm",
  "Kart-e-Seh Medical Centre",
  "Panjshir Emerald Cutters",
  "Ghazni Road Builders",
  "Kunduz Rice Traders",
];
const references = ["PO 7781", "", "", "Ward B roof", "", "HS-1190", "", "Weekly", "", "WD-204", "GRB-17", ""];
/**
 * Fixed, so that lateness does not change with the day on which the gallery is opened.
 */
const today = "2026-12-26";

export function sampleInvoices(count: number): SampleInvoice[] {
  return Array.from({ length: count }, (_, index) => {
    // No real chance: position and salt decide the number, 0 to 999. Each field has its own salt,
    // so that they vary apart. Position 0 with salt 3 gives 23757 + 314187 = 337944, so 944.
    const random = (salt: number) => ((index + 1) * 7919 * salt + salt * 104729) % 1000;
    const total = ((random(3) + 1) * (random(7) + 40) * 5) / 4;
    // Three invoices share a day: positions 0 to 2 fall on today, 3 to 5 on the day before.
    const date = addDays(today, -Math.floor(index / 3));
    const due = addDays(date, random(5) % 2 ? 30 : 14);
    const status = statusOf(index, random(11), due);
    // Not every kind of status carries a percentage; the others count as nothing paid. With 40
    // paid, a total of 200 leaves 120.
    const paidPercent = "paidPercent" in status ? (status.paidPercent ?? 0) : 0;
    const isSettled = status.kind === "paid" || status.kind === "voided" || status.kind === "draft";
    return {
      id: count - index,
      number: `INV-${count - index}`,
      date,
      due,
      customer: customers[random(13) % customers.length] ?? "",
      reference: references[random(17) % references.length] ?? "",
      status,
      total,
      stillOwed: isSettled ? 0 : Math.round(total * (100 - paidPercent)) / 100,
      currencyCode: random(19) % 6 === 0 ? "USD" : "AFN",
    };
  });
}

function statusOf(index: number, random: number, due: string): DocumentStatus {
  // The order decides: a random 0 would fit both voided and paid, and voided is asked first.
  if (index === 0) return { kind: "draft" };
  if (random % 40 === 0) return { kind: "voided" };
  if (random % 3 === 0 || index > 400) return { kind: "paid" };
  // Positive once the due date has passed; an invoice due today gives 0 and is not late.
  const days = Math.round((Date.parse(today) - Date.parse(due)) / dayMilliseconds);
  const paidPercent = random % 5 === 0 ? 40 : 0;
  if (days > 0) return { kind: "late", days, paidPercent };
  return paidPercent ? { kind: "part", paidPercent } : { kind: "sent" };
}
