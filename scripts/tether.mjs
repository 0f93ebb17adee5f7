// @ts-check
// Starts a server that cannot outlive its owner: it ends in order when the owner stops it, or ends in whatever way.
import { spawn, spawnSync } from "node:child_process";
import { Problem } from "./problem.mjs";

// The shell holds the read end of a pipe whose other end only the owner has. When that closes, be it by a kill that
// leaves the owner no time to clean up, the shell ends the server and removes the folder it was given.
const shellScript = `
signal=$1 leftover=$2; shift 2
exec 3<&0
"$@" 3<&- </dev/null &
server=$!
{ read -r line <&3; kill -s "$signal" "$server"; } 2>/dev/null &
watcher=$!
wait "$server"; status=$?
kill "$watcher" 2>/dev/null
[ -z "$leftover" ] || rm -rf -- "$leftover"
exit "$status"`;

/**
 * @typedef {{ exited: Promise<number>, hasExited: () => boolean, keepOwner: () => void, processId: () => number, stop: (patienceMilliseconds?: number) => Promise<void> }} Tethered
 * By itself a server does not keep its owner from ending; `keepOwner` makes it.
 */

/**
 * @param {string} command
 * @param {string[]} commandArguments
 * @param {{ env?: NodeJS.ProcessEnv, cwd?: string, output?: number | "ignore" | "inherit", signal?: "TERM" | "KILL", removeAfter?: string }} [options]
 * `output` is an open file; `removeAfter` a folder that has no use once the server is gone.
 * @returns {Tethered}
 */
export function startTethered(command, commandArguments, options = {}) {
  const { env = process.env, cwd, output = "ignore", signal = "TERM", removeAfter = "" } = options;
  const withShell = process.platform !== "win32";
  const child = withShell
    ? spawn("/bin/sh", ["-c", shellScript, "tether", signal, removeAfter, command, ...commandArguments], {
        env,
        cwd,
        stdio: ["pipe", output, output],
        // A group of its own: Ctrl-C in the terminal reaches the owner alone, who then stops its servers in order.
        detached: true,
      })
    : spawn(command, commandArguments, { env, cwd, stdio: ["pipe", output, output], windowsHide: true });
  let gone = false;
  /** @type {Promise<number>} */
  const exited = new Promise((resolve, reject) => {
    child.on("error", (error) => {
      gone = true;
      reject(new Problem(`${command} could not be started: ${error.message}`));
    });
    child.on("exit", (code) => {
      gone = true;
      resolve(code ?? 1);
    });
  });
  exited.catch(() => {});
  child.unref();
  child.stdin?.on("error", () => {});
  if (child.stdin && "unref" in child.stdin && typeof child.stdin.unref === "function") child.stdin.unref();

  return {
    exited,
    hasExited: () => gone,
    keepOwner: () => child.ref(),
    processId: () => (withShell ? childOf(child.pid) : (child.pid ?? 0)),
    async stop(patienceMilliseconds = 60_000) {
      if (gone) return;
      child.ref();
      if (withShell) child.stdin?.end();
      else child.kill();
      const impatience = setTimeout(() => {
        if (child.pid) process.kill(withShell ? -child.pid : child.pid, "SIGKILL");
      }, patienceMilliseconds);
      await exited.catch(() => {});
      clearTimeout(impatience);
    },
  };
}

/** The shell has two children: the server, and the copy of itself that watches the pipe. */
function childOf(/** @type {number | undefined} */ parent) {
  const { stdout } = spawnSync("ps", ["-A", "-o", "pid=,ppid=,args="], { encoding: "utf8" });
  const children = [...stdout.matchAll(/^ *(\d+) +(\d+) (.*)$/gm)].filter(
    ([, , parentId]) => Number(parentId) === parent,
  );
  return Number(children.find(([, , , words]) => !words?.startsWith("/bin/sh"))?.[1]);
}
