// @ts-check
// Where things lie in this checkout.
import { dirname, join } from "node:path";
import { fileURLToPath } from "node:url";

export const root = dirname(dirname(fileURLToPath(import.meta.url)));

/** @param {string[]} parts */
export const inCheckout = (...parts) => join(root, ...parts);
