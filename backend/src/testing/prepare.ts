// Runs once before all tests: makes sure that the database which each worker copies is there.
import type { TestProject } from "vitest/node";
import { prepareTestDatabase, removeAbandonedTestDatabases } from "../../../scripts/testDatabase.mjs";

declare module "vitest" {
  export interface ProvidedContext {
    preparedDatabase: string;
  }
}

export async function setup(project: TestProject) {
  await removeAbandonedTestDatabases();
  project.provide("preparedDatabase", await prepareTestDatabase());
}
