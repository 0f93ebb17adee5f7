// @ts-check
// Finds the Redis server for the tests of what several API servers share.
import { onPath } from "./commands.mjs";
import { programFromDebian } from "./debianPackage.mjs";

export function redisProgram() {
  return programFromDebian({
    find: () => onPath("redis-server"),
    packageName: "redis-server",
    title: "Redis",
    wayOut: "Install Redis so that `redis-server` is on the PATH.",
  });
}
