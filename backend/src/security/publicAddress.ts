// Tells addresses on the public internet from all others: what a company enters must not lead the server into its own network.
import { BlockList, isIP } from "node:net";

const reserved = new BlockList();
for (const network of [
  ...["0.0.0.0/8", "10.0.0.0/8", "100.64.0.0/10", "127.0.0.0/8", "169.254.0.0/16", "172.16.0.0/12", "192.0.0.0/24"],
  ...["192.0.2.0/24", "192.88.99.0/24", "192.168.0.0/16", "198.18.0.0/15", "198.51.100.0/24", "203.0.113.0/24"],
  ...["224.0.0.0/4", "240.0.0.0/4", "2001::/23", "2001:db8::/32", "2002::/16", "3fff::/20"],
]) {
  const [address = "", prefix] = network.split("/");
  reserved.addSubnet(address, Number(prefix), isIP(address) === 6 ? "ipv6" : "ipv4");
}
/** Outside of it lie loopback, private networks, and IPv4 addresses in disguise. */
const globalUnicast = new BlockList();
globalUnicast.addSubnet("2000::", 3, "ipv6");

export function isPublicAddress(address: string): boolean {
  const version = isIP(address);
  if (version === 4) return !reserved.check(address, "ipv4");
  return version === 6 && globalUnicast.check(address, "ipv6") && !reserved.check(address, "ipv6");
}
