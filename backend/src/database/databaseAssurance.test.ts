// A hosted server does not work on a database that is not what was promised; the test database is none.
import { afterEach, expect, test, vi } from "vitest";
import { database, getControlPlaneClient } from "../database.js";

afterEach(() => vi.unstubAllEnvs());

test.each([
  { kind: "the hosted service", environment: { NODE_ENV: "production" }, outcome: "DATABASE_SECURITY_REQUIRED" },
  { kind: "the desktop", environment: { NODE_ENV: "production", KELO_DESKTOP_CHILD: "1" }, outcome: "allowed" },
])("on an unprotected database, queries of $kind are $outcome", async ({ environment, outcome }) => {
  // Connected before: without a certificate, the hosted service would not even begin to.
  getControlPlaneClient();
  for (const [name, value] of Object.entries(environment)) vi.stubEnv(name, value);
  const attempts = [
    database.organization.count(),
    database.$queryRaw`SELECT 1`,
    database.$transaction((transaction) => transaction.organization.count()),
  ];
  const outcomes = attempts.map((attempt) =>
    attempt.then(
      () => "allowed",
      (error) => error.code,
    ),
  );
  expect(await Promise.all(outcomes)).toEqual([outcome, outcome, outcome]);
});
