// Puts a document's values into the texts of its layout, where "{{document.dueDate}}" stands for the due date.
import { getPrintFields } from "./printDocuments.js";

const placeholder = /\{\{([^{}]+)\}\}/g;

/** The text of a value such as "company.name"; empty where there is none. Nothing inherited can be reached. */
export function readPrintField(context: unknown, path: string): string {
  let value = context;
  for (const name of path.split(".")) {
    if (["__proto__", "prototype", "constructor"].includes(name) || typeof value !== "object" || value === null)
      return "";
    value = Object.getOwnPropertyDescriptor(value, name)?.value;
  }
  return typeof value === "string" || typeof value === "number" ? String(value) : "";
}

export function resolvePrintText(text: string | null | undefined, documentType: unknown, context: unknown): string {
  const known = new Set(getPrintFields(documentType).map(({ id }) => id));
  return (text ?? "").replace(placeholder, (_mark, name: string) => {
    const field = name.trim();
    return known.has(field) ? readPrintField(context, field) : "";
  });
}

export function fieldsNamedIn(text: string): string[] {
  return [...text.matchAll(placeholder)].map(([, name = ""]) => name.trim());
}
