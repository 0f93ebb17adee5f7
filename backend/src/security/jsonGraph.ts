// Refuses JSON that no honest program sends, bottomless, endless, or with field names that reach into the program itself, and
// text that the database cannot store.
import { badRequest } from "../errors.js";

export type JsonAllowances = { allowOcrImage?: boolean; allowCrmAttachment?: boolean; allowBackup?: boolean };

type Limits = { text: number; containers: number; items: number };

const deepest = 12;
const ordinary: Limits = { text: 200_000, containers: 5000, items: 2000 };
const backup: Limits = { text: 25 * 1024 * 1024, containers: 200_000, items: 100_000 };
const longestOcrImage = 10 * 1024 * 1024;
/** The base64 text of 5 MiB. */
const longestAttachment = 6_990_508;
/** The last two would break any code that reads the value as a text or a number. */
const forbiddenNames = new Set(["__proto__", "prototype", "constructor", "toString", "valueOf"]);

export function assertSafeJsonGraph(root: unknown, allowances: JsonAllowances = {}): void {
  const limits = allowances.allowBackup ? backup : ordinary;
  const seen = new Set<object>();

  const visit = (value: unknown, depth: number, name = "", longestText = limits.text): void => {
    if (value === null || value === undefined) return;
    if (depth > deepest) throw refusal("REQUEST_BODY_TOO_DEEP", "Request body is too deeply nested.");
    if (typeof value === "string" && value.length > longestText) {
      throw refusal("REQUEST_FIELD_TOO_LARGE", "A request field is too large.");
    }
    if (typeof value === "string" && !value.isWellFormed() && !isPassword(name)) throw halfCharacter();
    if (typeof value !== "object") return;
    if (seen.has(value)) throw refusal("REQUEST_BODY_CIRCULAR", "Request body cannot contain circular structures.");
    seen.add(value);
    if (seen.size > limits.containers) throw refusal("REQUEST_BODY_TOO_COMPLEX", "Request body is too complex.");
    if (Array.isArray(value)) {
      if (value.length > limits.items) {
        throw refusal("REQUEST_BODY_TOO_LARGE", "Request body contains too many items.");
      }
      for (const item of value) visit(item, depth + 1);
      return;
    }
    for (const [name, member] of Object.entries(value)) {
      if (forbiddenNames.has(name)) {
        throw refusal("REQUEST_BODY_FORBIDDEN_KEY", "Request body contains a forbidden field name.");
      }
      if (!name.isWellFormed()) throw halfCharacter();
      visit(member, depth + 1, name, depth === 0 ? longestFile(name, allowances) : undefined);
    }
  };
  visit(root, 0);
}

/** Files come as text in one field of the body itself. */
function longestFile(name: string, { allowOcrImage, allowCrmAttachment }: JsonAllowances): number | undefined {
  if (allowOcrImage && name === "imageBase64") return longestOcrImage;
  if (allowCrmAttachment && name === "contentBase64") return longestAttachment;
  return undefined;
}

/** Only a hash of it is ever stored, and some that were chosen long ago hold half a character. */
const isPassword = (name: string): boolean => /password$/i.test(name);

/** A program that cuts text at a length can cut an emoji in two. */
const halfCharacter = () =>
  refusal("REQUEST_TEXT_DAMAGED", "A text contains half of a character, such as a cut-off emoji. Enter it again.");

function refusal(code: string, message: string) {
  return badRequest(message, { code });
}
