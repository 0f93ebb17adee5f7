// Runs once before all tests: makes the database that each test worker copies, and the scripts of the server's own workers.
import type { TestProject } from "vitest/node";
import { redisProgram } from "../../../scripts/redisProgram.mjs";
import { prepareTestDatabase, removeAbandonedTestDatabases } from "../../../scripts/testDatabase.mjs";
import { trustTestCertificate } from "./tlsCertificate.js";
import { compileWorkers } from "./workers.js";

declare module "vitest" {
  export interface ProvidedContext {
    preparedDatabase: string;
  }
}

export async function setup(project: TestProject) {
  trustTestCertificate();
  // Where Redis cannot be had, the tests that need it say so.
  const redis = redisProgram().catch(() => undefined);
  await Promise.all([removeAbandonedTestDatabases(), compileWorkers(), redis]);
  project.provide("preparedDatabase", await prepareTestDatabase());
}
