// Works out what people type into a calculator.

/** "1250*12+80", multiplication first. After plus and minus a percentage is one of what stands before. Null for no sum. */
export function evaluateSum(text: string): number | null {
  const parts = text.replace(/\s/g, "").match(/[\d.]+%?|./g) ?? [];
  let sum = 0;
  let product = 0;
  let operator = "+";
  let isNegative = false;
  let needsNumber = true;
  for (const part of parts) {
    if ("+-*/".includes(part)) {
      if (!needsNumber) operator = part;
      else if (part === "-") isNegative = !isNegative;
      else return null;
      needsNumber = true;
      continue;
    }
    const number = Number(part.replace("%", "")) * (isNegative ? -1 : 1);
    if (!needsNumber || !Number.isFinite(number)) return null;
    const share = part.endsWith("%") ? number / 100 : number;
    if (operator === "*") product *= share;
    else if (operator === "/") product /= share;
    else {
      sum += product;
      product = (operator === "-" ? -1 : 1) * (part.endsWith("%") && sum !== 0 ? sum * share : share);
    }
    needsNumber = false;
    isNegative = false;
  }
  const result = sum + product;
  // Without the dust of binary fractions: 0.1 + 0.2 is 0.3.
  return needsNumber || !Number.isFinite(result) ? null : Number(result.toPrecision(14));
}
