/** Cuts a text to what a field holds, never through a character that takes two places: half of one cannot be stored. */
export function shortened(text: string, most: number): string {
  return text.slice(0, most).replace(/[\ud800-\udbff]$/, "");
}
