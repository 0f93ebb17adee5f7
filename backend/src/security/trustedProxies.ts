// The reverse proxies whose word on the caller's address is believed.
import { isIPv4, isIPv6 } from "node:net";

const mostProxies = 32;

/** Reads the setting, or refuses it: a hop count or an open range would let any caller choose an address. */
export function trustedProxyAddresses(setting: string | undefined): string[] {
  const text = (setting ?? "").trim();
  if (!text) return [];
  const entries = text.split(",").map((entry) => entry.trim());
  if (entries.length > mostProxies) {
    throw new Error(`KELO_TRUST_PROXY permits at most ${mostProxies} explicit proxy addresses/CIDRs`);
  }
  if (!entries.every(isAddressOrRange)) {
    throw new Error(
      "KELO_TRUST_PROXY must list explicit trusted proxy addresses/CIDRs, never hop counts or all-address ranges",
    );
  }
  return entries;
}

function isAddressOrRange(entry: string): boolean {
  const [address = "", prefix, ...rest] = entry.split("/");
  const bits = isIPv4(address) ? 32 : isIPv6(address) ? 128 : 0;
  if (bits === 0 || rest.length > 0) return false;
  return prefix === undefined || (/^\d+$/.test(prefix) && Number(prefix) >= 1 && Number(prefix) <= bits);
}
