// How the calculation rules fail: with a code of their own, and as a defect of the program, since hosts check outside input.

export function ruleFailure(code: string, message: string): Error {
  // A RangeError is never taken for a refusal of the request, whatever its wording.
  return Object.assign(new RangeError(message), { code });
}
