// What support needs to know about this window, without anything from the books or the address's query.

type Diagnostics = { version: string; online: boolean; url: string; userAgent: string; now: string };

export function buildDiagnosticsText({ version, online, url, userAgent, now }: Diagnostics): string {
  return [
    "Kelo Rorovi diagnostics",
    `version: ${version}`,
    `online: ${online}`,
    `url: ${pageOnly(url)}`,
    `userAgent: ${userAgent}`,
    `at: ${now}`,
  ].join("\n");
}

function pageOnly(address: string): string {
  if (!URL.canParse(address)) return "";
  const { origin, pathname, hash } = new URL(address);
  const route = hash.startsWith("#/") ? hash.split(/[?&]/, 1)[0] : "";
  return origin + pathname + route;
}
