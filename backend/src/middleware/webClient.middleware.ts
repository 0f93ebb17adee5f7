// Serves the built web client to browsers. Its pages share their paths with the API, so only someone who opens a page gets one.
import { existsSync, readdirSync } from "node:fs";
import { join, resolve, sep } from "node:path";
import express, { type Request, type RequestHandler, type Response } from "express";
import { installationRoot } from "../../../lib/installationRoot.js";
import { createPublicSiteMiddleware, isPublicSiteHost } from "./publicSite.middleware.js";
import { isHtmlNavigation } from "./requestIdentity.middleware.js";

const apiOnlyPaths = new Set([
  "/healthz",
  "/readyz",
  "/status",
  "/metrics",
  "/growth-metrics",
  "/rum",
  "/setup/status",
  "/setup/register-owner",
  "/setup/complete",
]);
const apiOnlyFolders = ["/auth/", "/api/", "/scim/", "/desktop/", "/artifacts/", "/releases/"];

/** Pages that the client draws for the public site too, though no ready-made page stands for them. */
const publicClientPage = /^\/admin(\/|$)|^\/verify-email\/pending$|^\/sso\/callback$/;

/** The steps that serve the client, in their order; none where it has not been built. */
export function webClient(): RequestHandler[] {
  const directory = resolve(process.env.KELO_WEB_DIST_DIR?.trim() || join(installationRoot, "dist/client"));
  if (!existsSync(join(directory, "index.html"))) return [];
  const files = express.static(directory, {
    index: false,
    // `/assets` is a folder of the client and a path of the API.
    redirect: false,
    setHeaders: (response, path) => setFileHeaders(response, path.slice(directory.length + 1).split(sep)),
  });
  const packed = packedFiles(directory);
  return [
    createPublicSiteMiddleware({ directory }),
    (request, response, next) => {
      // Records and lists have no file ending: asking the disk for each of them would slow every request.
      if (!/\.\w+$/.test(request.path)) return next();
      if (packed.has(request.path)) takePacked(request, response);
      files(request, response, next);
    },
    (request, response, next) => {
      if (!isHtmlNavigation(request) || isApiOnly(request.path)) return next();
      response.status(isPublicSiteHost(request) && !publicClientPage.test(request.path) ? 404 : 200);
      setFileHeaders(response, ["index.html"]);
      response.sendFile("index.html", { root: directory });
    },
  ];
}

/** The addresses of the scripts and styles beside which the build has laid a tightly packed copy. */
function packedFiles(directory: string): ReadonlySet<string> {
  const assets = join(directory, "assets");
  const names = existsSync(assets) ? readdirSync(assets).filter((name) => name.endsWith(".br")) : [];
  return new Set(names.map((name) => `/assets/${name.slice(0, -3)}`));
}

/** Has the copy sent in place of the file, to browsers that can unpack it. */
function takePacked(request: Request, response: Response): void {
  response.vary("Accept-Encoding");
  if (!request.acceptsEncodings("br")) return;
  response.type(request.path.split(".").at(-1) ?? "");
  response.setHeader("Content-Encoding", "br");
  request.url = `${request.path}.br`;
}

function setFileHeaders(response: Response, parts: string[]): void {
  const name = parts.join("/");
  if (name === "index.html") response.setHeader("X-Robots-Tag", "noindex, follow");
  response.setHeader("Cache-Control", cacheRule(name, parts.slice(0, -1)));
}

/** What the build names after its content never changes; the other files are how an open client learns of a new build. */
function cacheRule(name: string, folders: string[]): string {
  if (name === "index.html" || name === "version.json") return "no-store";
  if (name === "robots.txt" || name === "sitemap.xml") return "public, max-age=300";
  return folders.includes("social") ? "public, max-age=86400" : "public, max-age=31536000, immutable";
}

function isApiOnly(path: string): boolean {
  return apiOnlyPaths.has(path) || apiOnlyFolders.some((folder) => path.startsWith(folder));
}
