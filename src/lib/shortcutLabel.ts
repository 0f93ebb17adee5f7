// A key combination as it stands on the person's own keyboard: "Ctrl K", or "⌘ K" on an Apple device.

const appleSigns: [RegExp, string][] = [
  [/\b(ctrl|cmd)\s*\+\s*/gi, "⌘ "],
  [/\b(alt|option)\s*\+\s*/gi, "⌥ "],
  [/\bshift\s*\+\s*/gi, "⇧ "],
  [/\besc\b/gi, "⎋"],
  [/\bdelete\b/gi, "⌫"],
];

export function formatShortcutLabel(label: string): string {
  if (!label || typeof navigator === "undefined") return label;
  const isApple = /Mac|iPhone|iPad|iPod/.test(navigator.userAgent);
  const named = isApple ? appleSigns.reduce((text, [word, sign]) => text.replace(word, sign), label) : label;
  return named
    .replace(/\benter\b/gi, "↵")
    .replace(/\s*\+\s*/g, " ")
    .trim();
}
