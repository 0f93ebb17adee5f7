// Which tabs are open after each way of getting somewhere.
import { expect, test } from "vitest";
import { followLocation, normalizeWorkspaceTabs } from "./tabs.js";

/**
 * The second address is the current tab in each case below; its key is the path without the query.
 */
const open = ["/", "/ar/invoices?page=2", "/gl/journals"];

// The outcome is compared in order, so a new tab must stand directly after the current one, not at
// the end of the list.
test.each<[what: string, to: string, isReplaced: boolean, outcome: string[]]>([
  [
    "new work opens beside the tab it came from",
    "/contacts",
    false,
    ["/", "/ar/invoices?page=2", "/contacts", "/gl/journals"],
  ],
  ["open work is shown again", "/gl/journals?page=3", false, ["/", "/ar/invoices?page=2", "/gl/journals?page=3"]],
  ["a filter stays in its tab", "/ar/invoices?page=9", false, ["/", "/ar/invoices?page=9", "/gl/journals"]],
  ["a redirect takes its tab along", "/ar/receipts", true, ["/", "/ar/receipts", "/gl/journals"]],
  ["a redirect to open work leaves no tab behind", "/gl/journals", true, ["/", "/gl/journals"]],
])("%s", (_what, to, isReplaced, outcome) => {
  const tabs = normalizeWorkspaceTabs(open.map((address) => ({ to: address })));
  // URL cannot parse a bare path without a base. The host only completes the address, and just the
  // three parts after it are used.
  const { pathname, search, hash } = new URL(to, "http://client.invalid");
  const after = followLocation(tabs, { pathname, search, hash }, { key: "/ar/invoices", isReplaced });
  // The hash is left out of the comparison.
  expect(after.map(({ location }) => location.pathname + location.search)).toEqual(outcome);
});

test("a stored list of any age opens, each piece of work once", () => {
  // Home is expected first and pinned although the list lacks it. The null, the 7 and the address
  // with two slashes yield no tab, and the contacts tab must keep the pin that only the
  // "/ar/customers" entry carries.
  const stored = [{ path: "/crm/contacts" }, null, { to: "/ar/customers", pinned: true }, { to: "//elsewhere" }, 7];
  expect(normalizeWorkspaceTabs(stored).map(({ key, pinned }) => [key, pinned])).toEqual([
    ["/", true],
    ["/contacts", true],
  ]);
});
