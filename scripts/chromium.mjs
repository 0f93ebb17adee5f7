// @ts-check
// Finds the browser for the tests, and installs it where the machine lets us.
import { lastLines, onPath, run } from "./commands.mjs";
import { Problem } from "./problem.mjs";
import { step } from "./progress.mjs";

const find = () =>
  process.env.CHROMIUM_PATH || onPath("chromium", "chromium-browser", "google-chrome", "google-chrome-stable");

const wayOut =
  "Install Chromium so that `chromium` is on the PATH, or name it: CHROMIUM_PATH=/path/to/chromium npm test";

export async function chromiumProgram() {
  const found = find();
  if (found) return found;
  if (!onPath("apt-get") || process.getuid?.() !== 0) throw new Problem(`The browser tests need Chromium. ${wayOut}`);
  await step("Installing Chromium for the browser tests", async () => {
    const env = { ...process.env, DEBIAN_FRONTEND: "noninteractive" };
    await run("apt-get", ["update"], { env });
    const { ok, output } = await run("apt-get", ["install", "-y", "--no-install-recommends", "chromium"], { env });
    if (!ok) throw new Problem(`Chromium could not be installed. ${wayOut}\n\n${lastLines(output)}`);
  });
  const installed = find();
  if (!installed) throw new Problem(`Chromium was installed, but is not on the PATH. ${wayOut}`);
  return installed;
}
