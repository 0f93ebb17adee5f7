// Who gets a page, who gets a file, and who is left to the API; and the product's public site on its own host.
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import request from "supertest";
import { afterAll, afterEach, beforeEach, expect, test, vi } from "vitest";
import { createApp } from "../app.js";

/**
 * Builds a small client folder on disk, points the environment at it and asks a freshly made app
 * for pages, files and API paths. The tables pair a request with the text, status or headers it
 * must bring, first without a public host name, then under that of the public site. The app has to
 * be created after the environment is set, because the folder is looked up while its steps are put
 * together.
 */
const folder = mkdtempSync(join(tmpdir(), "kelo-client-"));
mkdirSync(join(folder, ".seo"));
mkdirSync(join(folder, "assets/social"), { recursive: true });
for (const [name, text] of [
  ["index.html", "the client"],
  ["version.json", "{}"],
  ["assets/main-1a2b.js", "script"],
  ["assets/packed.js", "long script"],
  ["assets/packed.js.br", "short"],
  ["assets/social/card.png", "card"],
  [".seo/support.html", "the support page, for all"],
  [".seo/login.html", "the sign-in page"],
] as const) {
  // The texts differ, so an answer shows which file it came from; their lengths also serve as the
  // expected content lengths further down.
  writeFileSync(join(folder, name), text);
}
afterAll(() => rmSync(folder, { recursive: true }));
beforeEach(() => {
  vi.stubEnv("LOG_LEVEL", "silent");
  vi.stubEnv("KELO_WEB_DIST_DIR", folder);
  vi.stubEnv("KELO_PUBLIC_SITE_ORIGIN", "https://kelo.example");
});
afterEach(() => vi.unstubAllEnvs());

const longLived = "public, max-age=31536000, immutable";
const page = { Accept: "text/html" };

// The same path gives the page or the API's refusal, depending on whether the request accepts
// HTML. A folder such as /assets and a missing file both fall through to the API, which asks for a
// sign-in.
test.each([
  { path: "/customers", headers: page, gets: "the client", cache: "no-store" },
  { path: "/customers", headers: {}, gets: "AUTH_REQUIRED", cache: "no-store" },
  { path: "/auth/sessions", headers: page, gets: "AUTH_REQUIRED", cache: "no-store" },
  { path: "/assets/main-1a2b.js", headers: {}, gets: "script", cache: longLived },
  { path: "/assets/social/card.png", headers: {}, gets: "card", cache: "public, max-age=86400" },
  { path: "/version.json", headers: {}, gets: "{}", cache: "no-store" },
  { path: "/assets", headers: {}, gets: "AUTH_REQUIRED", cache: "no-store" },
  { path: "/assets/gone.js", headers: {}, gets: "AUTH_REQUIRED", cache: "no-store" },
  { path: "/.seo/support.html", headers: page, gets: "Not found\n", cache: "public, max-age=300" },
  { path: "/robots.txt", headers: {}, gets: "User-agent: *\nDisallow: /\n", cache: "public, max-age=300" },
  { path: "/sitemap.xml", headers: {}, gets: "Not found\n", cache: "public, max-age=300" },
])("$path with $headers gives $gets", async ({ path, headers, gets, cache }) => {
  // Buffering makes the test client collect the body of file types it would otherwise leave
  // unread. An image then arrives as bytes in the body, the others as text.
  const { text, body, headers: answered } = await request(createApp()).get(path).set(headers).buffer();
  const got = Buffer.isBuffer(body) ? body.toString() : text;
  // A refusal holds more than its code, so it is cut down to that code before comparing.
  expect([got.includes("AUTH_REQUIRED") ? "AUTH_REQUIRED" : got, answered["cache-control"]]).toEqual([gets, cache]);
});

test("a packed copy goes to those who can unpack it", async () => {
  const get = async (encodings: string) => {
    const { headers } = await request(createApp()).head("/assets/packed.js").set("Accept-Encoding", encodings);
    return [headers["content-encoding"], headers["content-length"], headers["content-type"], headers["cache-control"]];
  };
  const type = "text/javascript; charset=utf-8";
  // The 5 is the length of "short", the packed copy, and 11 that of "long script". The type must
  // still be that of the script, although the file sent ends in .br.
  expect(await get("gzip, br")).toEqual(["br", "5", type, longLived]);
  expect(await get("identity")).toEqual([undefined, "11", type, longLived]);
});

// Rows without a status expect a redirect. Upper case, a closing dot or a port in the host still
// mean the same site, while /Support with a capital is no page of it and gives 404.
test.each([
  { host: "www.kelo.example", path: "/support?a=1", to: "https://kelo.example/support?a=1" },
  { host: "www.kelo.example", path: "/robots.txt", to: "https://kelo.example/robots.txt" },
  { host: "kelo.example", path: "/support/?a=1", to: "/support?a=1" },
  { host: "kelo.example", path: "/download/", to: "/downloads" },
  { host: "kelo.example:443", path: "/support", robots: "index, follow, max-image-preview:large", status: 200 },
  { host: "Kelo.Example.", path: "/login", robots: "noindex, follow", status: 200 },
  { host: "kelo.example", path: "/Support", robots: "noindex, follow", status: 404 },
  { host: "kelo.example", path: "/admin/users", robots: "noindex, follow", status: 200 },
])("the public site answers $host$path", async ({ host, path, to, robots, status = 301 }) => {
  // Following no redirect lets the 301 and its location be checked themselves.
  const answer = await request(createApp()).get(path).set({ Host: host, Accept: "text/html" }).redirects(0);
  expect([answer.status, answer.headers.location, answer.headers["x-robots-tag"]]).toEqual([status, to, robots]);
});

test("a visitor without a browser gets the same page, and its headers alone when it asks for these", async () => {
  const headers = { Host: "kelo.example" };
  const { text } = await request(createApp()).get("/support").set(headers);
  expect(text).toBe("the support page, for all");
  const head = await request(createApp()).head("/support").set(headers);
  // The text is plain ASCII, so its count of characters equals its count of bytes.
  expect([head.headers["content-length"], head.text]).toEqual([String(text.length), undefined]);
  const map = await request(createApp()).get("/sitemap.xml").set(headers).buffer();
  expect(map.text).toContain("<url><loc>https://kelo.example/</loc></url>");
  expect(map.text).not.toContain("/login");
});
