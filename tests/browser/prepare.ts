// Runs once before the browser tests: builds what they open, and makes sure that there is a browser.
import type { TestProject } from "vitest/node";
import { build } from "../../scripts/build.mjs";
import { chromiumProgram } from "../../scripts/chromium.mjs";

declare module "vitest" {
  export interface ProvidedContext {
    chromium: string;
  }
}

export async function setup(project: TestProject) {
  project.provide("chromium", await chromiumProgram());
  await build();
}
