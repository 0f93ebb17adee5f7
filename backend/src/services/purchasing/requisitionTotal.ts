// What a purchase requisition will cost: the requisition keeps its lines, not their sum.
import { isRecord } from "../../../../lib/isRecord.js";
import { round, sumExact } from "../../../../lib/money.js";

export function requisitionTotal(lines: unknown): number {
  const priced = Array.isArray(lines) ? lines.filter(isRecord) : [];
  return round(
    sumExact(
      priced.map(
        (line) => line.lineTotal ?? Number(line.quantity ?? 0) * Number(line.estUnitCost ?? line.unitCost ?? 0),
      ),
    ),
  );
}
