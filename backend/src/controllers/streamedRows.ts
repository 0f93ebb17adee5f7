// Answers a list that may be as long as the company is old, batch by batch: the server never holds more than one of them.
import { once } from "node:events";
import type { Response } from "express";

/** A plain JSON list; or, with other fields, an object whose `rows` are the list. */
export async function sendRows<Row>(
  response: Response,
  batches: AsyncIterable<readonly Row[]>,
  fields?: Record<string, unknown>,
): Promise<void> {
  const iterator = batches[Symbol.asyncIterator]();
  // What fails before the first rows are there can still be answered as a refusal.
  let batch = await iterator.next();
  const beginning = fields ? `${JSON.stringify({ ...fields }).slice(0, -1)},"rows":[` : "[";
  response.type("json").write(beginning);
  for (let isFirst = true; !batch.done && !response.destroyed; batch = await iterator.next()) {
    const text = batch.value.map((row) => JSON.stringify(row)).join(",");
    if (!text) continue;
    if (!response.write(isFirst ? text : `,${text}`))
      await Promise.race([once(response, "drain"), once(response, "close")]);
    isFirst = false;
  }
  await iterator.return?.();
  response.end(fields ? "]}" : "]");
}
