// @ts-check
// Finds the browser for the tests.
import { onPath } from "./commands.mjs";
import { programFromDebian } from "./debianPackage.mjs";

export function chromiumProgram() {
  return programFromDebian({
    find: () =>
      process.env.CHROMIUM_PATH || onPath("chromium", "chromium-browser", "google-chrome", "google-chrome-stable"),
    packageName: "chromium",
    title: "Chromium",
    wayOut: "Install Chromium so that `chromium` is on the PATH, or name it: CHROMIUM_PATH=/path/to/chromium npm test",
  });
}
