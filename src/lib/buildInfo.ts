// Which build of the client this is; the build writes the same into `version.json`.

declare global {
  interface ImportMetaEnv {
    readonly KELO_VERSION?: string;
    readonly KELO_BUILD_ID?: string;
  }
}

/** In the form x.y.z, which the server compares with the oldest release it still serves. */
export const clientVersion = import.meta.env.KELO_VERSION ?? "0.0.0";
export const clientBuildId = import.meta.env.KELO_BUILD_ID ?? "";
