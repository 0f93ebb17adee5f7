// Sorts texts as people number things: JE-9 comes before JE-10.
import { Prisma } from "../../../generated/prisma/client.js";

/** Every run of digits is filled up to one length. */
export function inNumericOrder(column: Prisma.Sql): Prisma.Sql {
  return Prisma.sql`REGEXP_REPLACE(REGEXP_REPLACE(${column}, '[0-9]+', '0000000000000000000$0'), '[0-9]*([0-9]{20})', '$1')`;
}
