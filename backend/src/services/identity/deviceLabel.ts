// Names a device by its user agent, for the list of a person's sessions and for notices about new devices.

// The first match counts: most browsers also name Safari, and phones also name the desktop system.
const browsers: readonly [RegExp, string][] = [
  [/Edg\//, "Edge"],
  [/OPR\//, "Opera"],
  [/Firefox\//, "Firefox"],
  [/CriOS\//, "Chrome"],
  [/Chrome\//, "Chrome"],
  [/Version\/.*Safari\//s, "Safari"],
  [/Electron\//, "Desktop app"],
];

const systems: readonly [RegExp, string][] = [
  [/Windows/, "Windows"],
  [/iPhone|iPad/, "iOS"],
  [/Mac OS X|Macintosh/, "macOS"],
  [/Android/, "Android"],
  [/Linux/, "Linux"],
];

export function describeUserAgent(userAgent: string | null | undefined): string {
  if (!userAgent) return "Unknown device";
  const nameOf = (names: readonly [RegExp, string][]) => names.find(([pattern]) => pattern.test(userAgent))?.[1];
  return `${nameOf(browsers) ?? "Unknown browser"} on ${nameOf(systems) ?? "Unknown OS"}`;
}
