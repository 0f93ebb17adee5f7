// Serves the product's public pages on their own host names, ready-made, and tells search engines what to read on each host.
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import type { Request, RequestHandler, Response } from "express";
import { publicApexHost, publicOrigin, publicPages, publicRedirects } from "../publicSite.js";

/**
 * A GET or HEAD passes a chain of checks in which the first match answers. The source folder is
 * hidden on every host, and hosts other than the public ones get only a forbidding robots.txt and
 * no sitemap. On the public hosts, "www" moves to the bare name before robots.txt, the sitemap,
 * redirects and pages have their turn. What finds no answer goes on to the next handler. Without a
 * configured apex no host counts as public. Pages are held in memory from creation on, so a
 * changed file shows only after a restart.
 */
export function isPublicSiteHost(request: Request): boolean {
  const apex = publicApexHost();
  if (!apex) return false;
  const host = hostOf(request);
  return host === apex || host === `www.${apex}`;
}

/**
 * Judges by the tables alone: it is also true for a redirect, and for a listed page whose file was
 * not found.
 */
export function isPublicSiteDocumentRequest(request: Request): boolean {
  if ((request.method !== "GET" && request.method !== "HEAD") || !isPublicSiteHost(request)) return false;
  const route = routeOf(request.path);
  return publicPages.has(route) || publicRedirects.has(route);
}

export function createPublicSiteMiddleware({ directory }: { directory: string }): RequestHandler {
  const documents = readDocuments(join(directory, ".seo"));
  return (request, response, next) => {
    if (request.method !== "GET" && request.method !== "HEAD") return next();
    const { path } = request;
    // The sources of the ready-made pages would be found twice by search engines.
    if (path === "/.seo" || path.startsWith("/.seo/")) return sendNotFound(request, response);
    if (!isPublicSiteHost(request)) {
      if (path === "/robots.txt") return send(request, response, noRobots);
      return path === "/sitemap.xml" ? sendNotFound(request, response) : next();
    }

    // What follows the path in the URL: "/a?b=1" with path "/a" leaves "?b=1", and without a query
    // an empty string. Redirects append it so that parameters survive.
    const query = request.url.slice(path.length);
    if (hostOf(request) !== publicApexHost()) return redirect(response, publicOrigin() + path + query);
    if (path === "/robots.txt") {
      return send(request, response, { body: publicRobots(), type: "text/plain", robots: "noindex, follow" });
    }
    if (path === "/sitemap.xml") {
      return send(request, response, { body: publicSitemap(), type: "application/xml", robots: "noindex, follow" });
    }

    const route = routeOf(path);
    const page = publicPages.get(route);
    // A listed redirect wins over a page. Otherwise only a known page asked for with closing
    // slashes moves, to its route without them; an unknown path gets no redirect.
    const successor = publicRedirects.get(route) ?? (page && path !== route ? route : undefined);
    if (successor) return redirect(response, successor + query);
    const body = documents.get(route);
    // Compared with undefined, so an empty file is still served, while a page whose file was
    // missing at the start goes on to the next handler.
    if (!page || body === undefined) return next();
    const robots = page.index ? "index, follow, max-image-preview:large" : "noindex, follow";
    send(request, response, { body, type: "text/html", robots });
  };
}

export function publicRobots(): string {
  return `User-agent: *
Allow: /
Disallow: /api/
Disallow: /__api/
Disallow: /auth/
Disallow: /admin
Disallow: /internal/
Disallow: /.seo/

Sitemap: ${publicOrigin()}/sitemap.xml
`;
}

export function publicSitemap(): string {
  // Pages marked as not for the index are left out, in line with the "noindex" header they are
  // served with.
  const addresses = [...publicPages].filter(([, page]) => page.index).map(([route]) => publicOrigin() + route);
  return `<?xml version="1.0" encoding="UTF-8"?>
<urlset xmlns="http://www.sitemaps.org/schemas/sitemap/0.9">
${addresses.map((address) => `  <url><loc>${address}</loc></url>`).join("\n")}
</urlset>
`;
}

type Answer = { status?: number; body: string; type: string; robots: string };

const noRobots: Answer = { body: "User-agent: *\nDisallow: /\n", type: "text/plain", robots: "noindex, nofollow" };

function sendNotFound(request: Request, response: Response): void {
  send(request, response, { status: 404, body: "Not found\n", type: "text/plain", robots: "noindex, nofollow" });
}

/**
 * The length is counted in bytes, since "é" is one character but two bytes in UTF-8. A HEAD
 * request gets the same headers, length included, but no body.
 */
function send(request: Request, response: Response, { status = 200, body, type, robots }: Answer): void {
  response.writeHead(status, {
    "Content-Type": `${type}; charset=utf-8`,
    "Cache-Control": type === "text/html" ? "no-store" : "public, max-age=300",
    "X-Robots-Tag": robots,
    "Content-Length": Buffer.byteLength(body),
  });
  response.end(request.method === "HEAD" ? undefined : body);
}

function redirect(response: Response, address: string): void {
  response.writeHead(301, { Location: address }).end();
}

/** Read once: every visitor gets the same page, whatever program asks. */
function readDocuments(folder: string): ReadonlyMap<string, string> {
  // Missing files are left out of the map instead of stopping the start.
  const files = [...publicPages].map(([route, page]) => [route, join(folder, page.file)] as const);
  return new Map(
    files.filter(([, file]) => existsSync(file)).map(([route, file]) => [route, readFileSync(file, "utf8")]),
  );
}

function routeOf(path: string): string {
  // "/a//" becomes "/a"; "/" would become empty and is therefore put back.
  return path.replace(/\/+$/, "") || "/";
}

function hostOf(request: Request): string {
  // The port goes before the final dot, because the dot stands in front of it: "Host.:80" becomes
  // "host.", then "host".
  return (request.hostname ?? "").toLowerCase().replace(/:\d+$/, "").replace(/\.$/, "");
}
