// Typed text finds its record in every script that our users write.
import { expect, test } from "vitest";
import { matchOptions, normalizeSelectOptions } from "../design-system/selectOptions.js";
import { foldSearchText } from "./foldSearchText.js";

// Only Latin letters lose their marks: "é" becomes "e", while "й" and "ё" stay letters of their
// own. "ß" has no mark to take off, so it stays as well.
test.each([
  ["Café-Crème", "cafe creme"],
  ["İstanbul", "istanbul"],
  ["Straße", "straße"],
  ["Йод и ёлка", "йод и ёлка"],
  ["أحمد علي", "احمد علی"],
  ["كتاب", "کتاب"],
  ["می\u200cرود", "میرود"],
  ["١٢٣ ۱۲۳ १२३", "123 123 123"],
  ["INV/2024-001", "inv 2024 001"],
  ["  a \n  b ", "a b"],
  ["—!?", ""],
  [undefined, ""],
])("%j reads as %j", (typed, folded) => expect(foldSearchText(typed)).toBe(folded));

test("a list is narrowed by all typed words, and what begins with them comes first", () => {
  const options = normalizeSelectOptions([
    { value: 1, label: "Main safe, dollars" },
    { value: 2, label: "Dollars in transit", keywords: "1090" },
    { value: 3, label: "Bank" },
  ]);
  const found = (typed: string) => matchOptions(options, typed).map(({ value }) => value);
  // "doll" puts option 2 first because its label begins with the word, and "1090" is found through
  // the keywords alone. Values given as numbers come back as text.
  expect([found("doll"), found("safe doll"), found("1090"), found("")]).toEqual([
    ["2", "1"],
    ["1"],
    ["2"],
    ["1", "2", "3"],
  ]);
});
