// Which web pages of other origins may read the API's answers.
import type { CorsOptions } from "cors";
import { isWorkspaceLabel } from "../services/platform/workspaceAddress.js";

const packagedClient = "kelo://kelo.localhost";
const localPage = /^https?:\/\/(localhost|127\.0\.0\.1)(:\d+)?$/i;

export function createCorsOptions(): CorsOptions {
  const entries = (process.env.CORS_ORIGINS ?? "")
    .split(",")
    .map((entry) => entry.trim())
    .filter(Boolean);
  const exact = new Set(entries);
  const wildcards = entries.map(readWildcard).filter((wildcard) => wildcard !== null);
  const isAllowed = (origin: string) => exact.has(origin) || wildcards.some((wildcard) => matches(origin, wildcard));
  return {
    origin: (origin, decide) => {
      if (!origin || origin === packagedClient) return decide(null, true);
      // Nothing configured: this machine's own pages, and for others the browser withholds the answer.
      if (entries.length === 0) return decide(null, localPage.test(origin));
      if (isAllowed(origin)) return decide(null, true);
      decide(new Error("CORS blocked for origin"));
    },
    // A session cookie travels to its own origin alone, not even between two ports of one machine.
    credentials: false,
    methods: ["GET", "POST", "PUT", "PATCH", "DELETE", "OPTIONS"],
    allowedHeaders: [
      "Authorization",
      "Content-Type",
      "Idempotency-Key",
      "X-Idempotency-Key",
      "X-Request-Id",
      "X-Kelo-Setup-Token",
      "X-Accounting-Book-Id",
      "X-Kelo-Client-Platform",
      "X-Kelo-Client-Version",
      "X-Kelo-CSRF",
      "X-Kelo-Export-Token",
    ],
    exposedHeaders: ["Content-Disposition"],
  };
}

type Wildcard = { scheme: string; base: string; port: string };

/** `https://*.example.com`: every company's workspace, one label below the domain. */
function readWildcard(entry: string): Wildcard | null {
  const [, scheme = "", base = "", port = ""] = /^(https?):\/\/\*\.([^/:*]+?)\.?(?::(\d+))?$/i.exec(entry) ?? [];
  return base ? { scheme: scheme.toLowerCase(), base: base.toLowerCase(), port } : null;
}

function matches(origin: string, { scheme, base, port }: Wildcard): boolean {
  if (!URL.canParse(origin)) return false;
  const url = new URL(origin);
  const host = url.hostname.toLowerCase().replace(/\.$/, "");
  if (url.protocol !== `${scheme}:` || !host.endsWith(`.${base}`)) return false;
  const label = host.slice(0, -base.length - 1);
  // URLs leave out the port that their scheme uses anyway.
  const wantedPort = new URL(`${scheme}://${base}:${port}`).port;
  return isWorkspaceLabel(label) && url.port === wantedPort;
}
