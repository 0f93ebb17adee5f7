// In which setting this process runs. The same program serves a desktop, a company's own server and the hosted service.

export function isProduction(environment: NodeJS.ProcessEnv = process.env): boolean {
  return environment.NODE_ENV?.trim().toLowerCase() === "production";
}

/** The API as the desktop program's child: reachable from this machine alone, with one person in front of it. */
export function isDesktopRuntime(environment: NodeJS.ProcessEnv = process.env): boolean {
  return Boolean(environment.DESKTOP_ENV_PATH?.trim()) || environment.KELO_DESKTOP_CHILD?.trim() === "1";
}
