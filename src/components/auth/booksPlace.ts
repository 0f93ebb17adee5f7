// Whose books one is about to open: those on this machine, or those of a server by its name.
import { translate } from "../../i18n/useTranslate.js";

export function booksPlace(): string {
  const { protocol, hostname, host } = window.location;
  const isHere = !protocol.startsWith("http") || ["localhost", "127.0.0.1", "[::1]"].includes(hostname);
  return isHere ? translate("The books on this computer") : translate("The books at {address}", { address: host });
}
