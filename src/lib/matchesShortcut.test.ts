// A shortcut must not answer to its neighbours.
import { expect, test } from "vitest";
import { matchesShortcut } from "./matchesShortcut.js";

const press = { key: "", code: "", ctrlKey: false, metaKey: false, altKey: false, shiftKey: false };

test.each([
  ["Ctrl+K", { key: "k", ctrlKey: true }, true],
  ["ctrl + k", { key: "k", metaKey: true }, true],
  // On a Dari keyboard the same key writes another letter.
  ["Ctrl+K", { key: "ن", code: "KeyK", ctrlKey: true }, true],
  ["Ctrl+S", { key: "S", ctrlKey: true, shiftKey: true }, false],
  ["Ctrl+Shift+S", { key: "s", ctrlKey: true }, false],
  ["Meta+K", { key: "k", ctrlKey: true }, false],
  ["Esc", { key: "Escape" }, true],
  ["F4", { key: "F4", altKey: true }, false],
  ["", { key: "" }, false],
])("%j answers to %j: %s", (binding, keys, outcome) => {
  expect(matchesShortcut({ ...press, ...keys }, binding)).toBe(outcome);
});
