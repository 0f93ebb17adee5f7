// The application as clients reach it from many places, so that one test's failed sign-ins do not block another's.
import { randomInt } from "node:crypto";
import request from "supertest";
import { createApp } from "../app.js";

process.env.KELO_TRUST_PROXY = "127.0.0.1,::1";
export const app = createApp();
delete process.env.KELO_TRUST_PROXY;

/** Sends everything from one made-up address, with the given headers. */
export function clientAt(headers: Record<string, string> = {}, address = randomAddress()) {
  const ask = (method: "get" | "post" | "put" | "patch" | "delete") => (path: string, body?: object) =>
    request(app)
      [method](path)
      .set({ "X-Forwarded-For": address, ...headers })
      .send(body);
  return { get: ask("get"), post: ask("post"), put: ask("put"), patch: ask("patch"), delete: ask("delete") };
}

function randomAddress(): string {
  return `10.${randomInt(256)}.${randomInt(256)}.${randomInt(1, 255)}`;
}
