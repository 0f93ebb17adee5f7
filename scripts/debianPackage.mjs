// @ts-check
// Programs that only the tests need: found on this machine, or installed where it is Debian's and ours to change.
import { lastLines, onPath, run } from "./commands.mjs";
import { Problem } from "./problem.mjs";
import { step } from "./progress.mjs";

/**
 * The path of the program. `wayOut` says how a person gets it.
 * @param {{ find: () => string | undefined, packageName: string, title: string, wayOut: string }} given
 */
export async function programFromDebian({ find, packageName, title, wayOut }) {
  const found = find();
  if (found) return found;
  if (!onPath("apt-get") || process.getuid?.() !== 0) throw new Problem(`The tests need ${title}. ${wayOut}`);
  await step(`Installing ${title} for the tests`, async () => {
    const env = { ...process.env, DEBIAN_FRONTEND: "noninteractive" };
    await run("apt-get", ["update"], { env });
    const { ok, output } = await run("apt-get", ["install", "-y", "--no-install-recommends", packageName], { env });
    if (!ok) throw new Problem(`${title} could not be installed. ${wayOut}\n\n${lastLines(output)}`);
  });
  const installed = find();
  if (!installed) throw new Problem(`${title} was installed, but is not on the PATH. ${wayOut}`);
  return installed;
}
