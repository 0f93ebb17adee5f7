// The one-use token of a link that was sent to somebody, read once and taken out of the address at once.
import { useEffect, useState } from "react";
import { readLinkToken, scrubLinkTokenFromAddress } from "../../lib/linkAddress.js";

export function useLinkToken(): string {
  const [token] = useState(() => readLinkToken(window.location));
  useEffect(() => {
    scrubLinkTokenFromAddress();
  }, []);
  return token;
}
