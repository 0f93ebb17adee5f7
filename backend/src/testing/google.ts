// Google as far as contacts go: it grants and withdraws access, tells who somebody is, and keeps an address book.
import { randomUUID } from "node:crypto";
import { readFileSync } from "node:fs";
import type { IncomingMessage, ServerResponse } from "node:http";
import { createServer } from "node:https";
import { text } from "node:stream/consumers";
import { vi } from "vitest";
import { encryptOrgSecret } from "../services/identity/orgSecretCiphertext.js";
import { listenOnFreePort } from "./connections.js";
import { withSecurityPolicy } from "./people.js";
import { trustedTestCertificate } from "./tlsCertificate.js";

type Person = Record<string, unknown>;
type JsonAnswer = { status?: number; body?: unknown };
/** What comes in place of the usual answer: a status with a body, or something else altogether. */
type Answer = JsonAnswer | ((response: ServerResponse) => unknown);

export type GoogleAnswers = Record<string, (form: URLSearchParams) => Answer | undefined>;

export type FakeGoogle = {
  people: Person[];
  /** People in one page. */
  pageSize: number;
  /** The tokens that are good for anything. */
  tokens: Set<string>;
  account: { sub: string; email: string; email_verified: boolean; name?: string };
  /** Consulted before each answer, by path. */
  answers: GoogleAnswers;
  /** Every request: its path, and its form or address. */
  log: { path: string; form: URLSearchParams }[];
  scope: string;
};

/** One entry of the address book, as the contacts of most people are. */
export function googlePerson(id: string, name: string, phone?: string, more: Person = {}): Person {
  return {
    resourceName: `people/${id}`,
    metadata: { sources: [{ type: "CONTACT", id }] },
    names: [{ displayName: name }],
    phoneNumbers: phone ? [{ value: phone }] : [],
    ...more,
  };
}

/** Runs the work while this server reaches Google there, with single sign-on set up for it. */
export async function withGoogle<Result>(work: (google: FakeGoogle) => Promise<Result>): Promise<Result> {
  const google: FakeGoogle = {
    ...{ people: [], pageSize: 1000, tokens: new Set(), answers: {}, log: [] },
    account: { sub: randomUUID(), email: `${randomUUID()}@gmail.example`, email_verified: true, name: "Google Name" },
    scope: "openid https://www.googleapis.com/auth/contacts",
  };
  const { certificatePath, keyPath } = trustedTestCertificate();
  const tls = { cert: readFileSync(certificatePath), key: readFileSync(keyPath) };
  const server = createServer(tls, (request, response) => respond(google, request, response));
  vi.stubEnv("GOOGLE_GATEWAY_URL", `https://localhost:${await listenOnFreePort(server)}`);
  const sso = {
    ...{ enabled: true, protocol: "oidc" as const, issuer: "https://accounts.google.com/", clientId: "kelo" },
    clientSecretCiphertext: encryptOrgSecret("secret"),
  };
  try {
    return await withSecurityPolicy({ sso }, () => work(google));
  } finally {
    vi.unstubAllEnvs();
    server.closeAllConnections();
    server.close();
  }
}

async function respond(google: FakeGoogle, request: IncomingMessage, response: ServerResponse): Promise<void> {
  const { pathname, searchParams } = new URL(request.url ?? "", "https://google.example");
  const sent = await text(request);
  const form = request.method === "POST" && !sent.startsWith("{") ? new URLSearchParams(sent) : searchParams;
  google.log.push({ path: pathname, form });
  const isKnown = google.tokens.has(String(request.headers.authorization).replace("Bearer ", ""));
  const needsToken = pathname.startsWith("/v1/");
  const answer =
    google.answers[pathname]?.(form) ??
    (needsToken && !isKnown ? { status: 401, body: {} } : usualAnswer(google, pathname, form, sent));
  if (typeof answer === "function") {
    answer(response);
    return;
  }
  response.writeHead(answer.status ?? 200, { "Content-Type": "application/json" });
  response.end(JSON.stringify(answer.body ?? {}));
}

function usualAnswer(google: FakeGoogle, path: string, form: URLSearchParams, sent: string): JsonAnswer {
  if (path === "/token") {
    const token = randomUUID();
    google.tokens.add(token);
    const refresh = form.get("grant_type") === "authorization_code" ? { refresh_token: `refresh-${token}` } : {};
    return { body: { access_token: token, expires_in: 3600, scope: google.scope, ...refresh } };
  }
  if (path === "/v1/userinfo") return { body: google.account };
  if (path === "/v1/people:createContact") {
    google.people.push(JSON.parse(sent));
    return { body: {} };
  }
  if (path === "/v1/people/me/connections") {
    const start = Number(form.get("pageToken") ?? 0);
    const next = start + google.pageSize;
    const nextPageToken = next < google.people.length ? String(next) : undefined;
    return { body: { connections: google.people.slice(start, next), nextPageToken } };
  }
  return {};
}
