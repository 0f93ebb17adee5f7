// The rule for passwords, as the server applies it: told while typing, not after sending.

type PasswordRule = { minLength?: number; requiredCharacterClasses?: number };

/** What the hash takes into account; anything beyond would be ignored. */
const longestPasswordBytes = 72;

function utf8ByteLength(text: string | null | undefined): number {
  return new TextEncoder().encode(text ?? "").length;
}

export function meetsPasswordRule(
  password: string,
  { minLength = 12, requiredCharacterClasses = 3 }: PasswordRule = {},
): boolean {
  const classes = [/[a-z]/, /[A-Z]/, /\d/, /[^a-zA-Z\d]/].filter((kind) => kind.test(password)).length;
  return (
    password.length >= minLength &&
    utf8ByteLength(password) <= longestPasswordBytes &&
    classes >= requiredCharacterClasses
  );
}

/** The organisation's own rule, where the signed-in person's record has one. */
export function passwordRuleOf(policy: unknown): Required<PasswordRule> {
  const { minLength, requiredCharacterClasses } = Object(policy);
  return { minLength: Number(minLength) || 12, requiredCharacterClasses: Number(requiredCharacterClasses) || 3 };
}
