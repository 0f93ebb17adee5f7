// What a company enters must not lead the server to itself or into the office's network.
import { expect, test } from "vitest";
import { isPublicAddress } from "./publicAddress.js";

test.each([
  ["8.8.8.8", true],
  ["172.15.0.1", true],
  ["172.16.0.1", false],
  ["100.127.255.255", false],
  ["127.0.0.53", false],
  ["169.254.169.254", false],
  ["0.0.0.0", false],
  ["2606:4700::1111", true],
  ["::1", false],
  ["fd00::1", false],
  ["::ffff:127.0.0.1", false],
  ["64:ff9b::7f00:1", false],
  ["2002:7f00:1::", false],
  ["mail.example", false],
])("%s is public: %s", (address, isPublic) => expect(isPublicAddress(address)).toBe(isPublic));
