// The page must refuse what the server refuses, and nothing else.
import { expect, test } from "vitest";
import { meetsPasswordRule } from "./signupValidation.js";

test.each([
  ["lowercase1234", false],
  ["aB3aaaaaaaaa", true],
  ["aB3aaaaaaaa", false],
  // 40 characters, but 76 bytes.
  [`${"ж".repeat(36)}Aa12`, false],
])("%s passes: %s", (password, passes) => {
  expect(meetsPasswordRule(password)).toBe(passes);
});
