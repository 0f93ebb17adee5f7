// Links that carry authority lead nowhere but into this program, and leave no token behind.
import { expect, test } from "vitest";
import { readLinkToken, safeReturnPath, stripLinkToken } from "./linkAddress.js";

// The fallback "//nowhere" is itself no plain path, so every refusal ends at "/". The row with a
// tab matters because browsers drop the tab, which would leave "//evil.example", another host.
test.each([
  ["/gl/journals?page=2#line-3", "/gl/journals?page=2#line-3"],
  ["//evil.example", "/"],
  ["/\\evil.example", "/"],
  ["/\t/evil.example", "/"],
  ["https://evil.example/", "/"],
  ["gl/journals", "/"],
  ["/login", "/"],
  [null, "/"],
])("after signing in, %j leads to %j", (candidate, path) =>
  expect(safeReturnPath(candidate, "//nowhere", { blockedPathnames: ["/login"] })).toBe(path),
);

// The token after the # wins over the one in the query, yet both are removed. An anchor such as
// "#top" is left untouched.
test.each([
  [{ search: "?token=a", hash: "#token=b" }, "b", { search: "", hash: "" }],
  [{ search: "", hash: "#token=b&email=x" }, "b", { search: "", hash: "#email=x" }],
  [{ search: "?page=2", hash: "#top" }, "", { search: "?page=2", hash: "#top" }],
])("the token of %j is %j", (location, token, rest) => {
  expect(readLinkToken(location)).toBe(token);
  expect(stripLinkToken(location)).toEqual({ pathname: "/", ...rest, changed: token !== "" });
});
