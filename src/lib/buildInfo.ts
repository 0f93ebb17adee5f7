// Which build of the client this is; the build writes the same into `version.json`.

declare const __KELO_VERSION__: string;
declare const __KELO_BUILD_ID__: string;

/** In the form x.y.z, which the server compares with the oldest release it still serves. */
export const clientVersion: string = __KELO_VERSION__;
export const clientBuildId: string = __KELO_BUILD_ID__;
