// How the tests run: side by side, each worker with a database server of its own.
import { defineConfig } from "vitest/config";

export default defineConfig({
  test: {
    // A worker keeps the modules it has loaded for the next test file, as the server itself does from request to request.
    pool: "forks",
    isolate: false,
    // The first test of a worker also waits for the server's first start. No test waits longer than it must, so these limits
    // are wide: they end what hangs, and never a test on a slow or busy machine.
    testTimeout: 60_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 20_000 } },
    projects: [
      {
        extends: true,
        test: {
          name: "server",
          include: ["{backend,scripts}/**/*.test.ts"],
          exclude: ["backend/src/kelo/**"],
          globalSetup: "backend/src/testing/prepare.ts",
          setupFiles: "backend/src/testing/database.ts",
        },
      },
      {
        extends: true,
        test: {
          name: "program",
          include: ["tests/**/*.test.ts"],
          globalSetup: ["backend/src/testing/prepare.ts", "tests/browser/prepare.ts"],
          setupFiles: ["backend/src/testing/database.ts", "tests/browser/program.ts"],
          testTimeout: 180_000,
        },
      },
      {
        extends: true,
        test: {
          name: "rules",
          include: ["backend/src/kelo/**/*.test.ts", "{lib,src}/**/*.test.ts"],
        },
      },
    ],
  },
});
