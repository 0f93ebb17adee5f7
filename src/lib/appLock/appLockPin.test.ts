// The desktop application checks the PIN as well, so both must come to the same hash.
import { expect, test } from "vitest";
import { deriveAppLockPinHash } from "./appLockPin.js";

test("a PIN is hashed as the desktop application hashes it", async () => {
  expect(await deriveAppLockPinHash("123456", "00ff")).toBe(
    "ab0382046234d7f33a9db289995d9394141fd71707f4eed61f74183fca28c26e",
  );
});
