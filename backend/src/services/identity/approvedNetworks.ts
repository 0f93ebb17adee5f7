// The networks from which a workspace may be used. Without any entry, every network may.
import { BlockList, isIPv4, isIPv6 } from "node:net";
import { badRequest, forbidden } from "../../errors.js";

const mostEntries = 100;

export function isIpAllowed(clientAddress: unknown, entries: readonly string[] = []): boolean {
  if (entries.length === 0) return true;
  const address =
    String(clientAddress ?? "")
      .trim()
      .split("%")[0] ?? "";
  if (!isIPv4(address) && !isIPv6(address)) return false;
  // A listener for both kinds of address shows IPv4 clients in IPv6 form: the list matches them as what they are.
  return networksOf(entries).check(address, isIPv4(address) ? "ipv4" : "ipv6");
}

export function assertIpAllowed(clientAddress: unknown, policy?: { allowedIpRanges?: readonly string[] } | null): void {
  if (isIpAllowed(clientAddress, policy?.allowedIpRanges)) return;
  throw forbidden("This network is not approved for access to this workspace.", { code: "NETWORK_NOT_APPROVED" });
}

/** The list to store. It must admit whoever sends it: nobody locks themselves out by a slip. */
export function validateAllowedIpRanges(value: unknown, clientAddress: unknown): string[] {
  if (!Array.isArray(value) || value.length > mostEntries) {
    throw invalid("Approved networks must be a list of at most 100 addresses or CIDR ranges.");
  }
  const entries = [...new Set(value.map((entry: unknown) => String(entry ?? "").trim()).filter(Boolean))];
  networksOf(entries);
  if (!isIpAllowed(clientAddress, entries)) {
    const text = "Include this connection's IP address or VPN range before restricting workspace access.";
    throw badRequest(text, { code: "NETWORK_POLICY_WOULD_LOCK_OUT" });
  }
  return entries;
}

function networksOf(entries: readonly string[]): BlockList {
  const networks = new BlockList();
  for (const entry of entries) {
    const [address = "", prefix, ...rest] = entry.split("/");
    const family = isIPv4(address) ? "ipv4" : "ipv6";
    if (rest.length > 0 || address.includes("%") || !(isIPv4(address) || isIPv6(address))) {
      throw invalid(`Invalid approved IP address or CIDR range: ${entry}`);
    }
    if (prefix === undefined) networks.addAddress(address, family);
    else if (/^\d+$/.test(prefix) && Number(prefix) <= (family === "ipv4" ? 32 : 128)) {
      networks.addSubnet(address, Number(prefix), family);
    } else throw invalid(`Invalid approved CIDR prefix: ${entry}`);
  }
  return networks;
}

function invalid(text: string) {
  return badRequest(text, { code: "NETWORK_RANGE_INVALID" });
}
