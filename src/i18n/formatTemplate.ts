// Fills the values into a text, for the screen and for e-mails alike.

export type TextValues = Record<string, string | number>;

/** Replaces each {name} by its value, and leaves those without one as they are. */
export function formatTemplate(template: string, values?: TextValues): string {
  if (!values) return template;
  return template.replace(/\{(\w+)\}/g, (placeholder, name: string) =>
    Object.hasOwn(values, name) ? String(values[name]) : placeholder,
  );
}
