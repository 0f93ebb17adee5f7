// Which requests only read. The others change something, whatever they are called.

export function changesData(method = "GET"): boolean {
  return !["GET", "HEAD", "OPTIONS"].includes(method.toUpperCase());
}
