// The product's own public pages: which there are, and under which host names they stand.
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { installationRoot } from "../../lib/installationRoot.js";

type Page = { title: string; description: string; index: boolean; file: string };
type PublicSite = { origin: string; pages: Record<string, Page>; redirects: Record<string, string> };

const site: PublicSite = JSON.parse(readFileSync(join(installationRoot, "lib/public-site-seo.json"), "utf8"));

export const publicPages: ReadonlyMap<string, Page> = new Map(Object.entries(site.pages));
export const publicRedirects: ReadonlyMap<string, string> = new Map(Object.entries(site.redirects));

let hosts = { origin: "", apex: "" };

/** Scheme and host without a slash at the end; empty where this installation has no public site. */
export function publicOrigin(): string {
  return publicHosts().origin;
}

/** The host that shows the site. With "www." before it, it only sends visitors there. */
export function publicApexHost(): string {
  return publicHosts().apex;
}

function publicHosts() {
  const origin = (process.env.KELO_PUBLIC_SITE_ORIGIN || site.origin).trim().replace(/\/+$/, "");
  if (origin !== hosts.origin) hosts = { origin, apex: origin && new URL(origin).hostname };
  return hosts;
}
