// A calculator that shows the whole sum as it is typed, and what it comes to.
import { useRef, useState } from "react";
import { Button } from "../../design-system/Button.js";
import { Input } from "../../design-system/Input.js";
import { useUiLanguage } from "../../i18n/uiLanguage.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { latinDigits } from "../../lib/foldSearchText.js";
import { decimalSeparator } from "../../lib/moneyFormat.js";
import { evaluateSum } from "./evaluateSum.js";

/**
 * Keeps the typed text as its only state and works out the sum and the result from it at each
 * render. The buttons and the keyboard both change that text, and Enter goes through press just as
 * the equals button does. Signs and separators are turned into the plain form that evaluateSum
 * reads, and the result is written back in the form of the user's locale. The order of the keys is
 * the order in the grid of four columns: 19 keys fill five rows because "0" takes two places.
 */
const keys = ["C", "⌫", "%", "÷", "7", "8", "9", "×", "4", "5", "6", "−", "1", "2", "3", "+", "0", ".", "="];

export function Calculator() {
  const translate = useTranslate();
  const { locale } = useUiLanguage();
  const separator = decimalSeparator(locale);
  const field = useRef<HTMLInputElement>(null);
  const [typed, setTyped] = useState("");
  // At most ten decimals, so 1/3 is written as 0.3333333333 in a locale with a point. The equals
  // key puts this text into the field, so a sum that goes on from there starts with the rounded
  // number.
  const write = (number: number) => new Intl.NumberFormat(locale, { maximumFractionDigits: 10 }).format(number);
  // The order counts. Grouping signs go first, and only then does the decimal separator become a
  // point: with a comma as separator "1.250,5" turns into "1250,5" and then "1250.5". The other
  // way round, both points would be removed.
  const sum = latinDigits(typed)
    .replace(/[×÷−٫]/g, (sign) => ({ "×": "*", "÷": "/", "−": "-" })[sign] ?? separator)
    .replaceAll(separator === "," ? /[.\s]/g : /[,\s]/g, "")
    .replaceAll(separator, ".");
  // Null while the sum is unfinished, as in "5+". The output then stays empty, and the equals key
  // leaves the text alone.
  const result = evaluateSum(sum);
  const names: Record<string, string> = {
    C: translate("Clear"),
    "⌫": translate("Delete the last character"),
    "%": translate("Percent"),
    "÷": translate("Divide"),
    "×": translate("Multiply"),
    "−": translate("Subtract"),
    "+": translate("Add"),
    "=": translate("Equals"),
    ".": translate("Decimal point"),
  };
  // The "." key writes the separator of the locale, so with a comma the keys 1, . and 5 give
  // "1,5", which is read as 1.5.
  const press = (key: string) => {
    if (key === "=") {
      if (result !== null) setTyped(write(result));
    } else if (key === "C") setTyped("");
    else if (key === "⌫") setTyped(typed.slice(0, -1));
    else setTyped(typed + (key === "." ? separator : key));
    // A click on a button takes the focus away; giving it back lets the user go on typing.
    field.current?.focus();
  };
  return (
    <div dir="ltr" className="flex flex-1 flex-col gap-2 p-3">
      <Input
        ref={field}
        autoFocus
        aria-label={translate("Sum")}
        inputMode="decimal"
        autoComplete="off"
        value={typed}
        onChange={({ target }) => setTyped(target.value)}
        autoSelectOnFocus={false}
        onKeyDown={(event) => {
          if (event.key === "Escape") setTyped("");
          if (event.key !== "Enter") return;
          // Stops what Enter would do by itself in the field before it is handled as the equals
          // key.
          event.preventDefault();
          press("=");
        }}
        className="text-end tabular-nums"
      />
      <output aria-label={translate("Result")} className="h-9 truncate text-end text-figure font-semibold tabular-nums">
        {result === null ? "" : write(result)}
      </output>
      <div className="grid flex-1 grid-cols-4 gap-1">
        {keys.map((key) => (
          <Button
            key={key}
            variant={key === "=" ? "primary" : /\d|\./.test(key) ? "outline" : "plain"}
            aria-label={names[key]}
            onClick={() => press(key)}
            className={`h-auto min-h-9 text-heading ${key === "0" ? "col-span-2" : ""}`}
          >
            {key === "." ? separator : key}
          </Button>
        ))}
      </div>
    </div>
  );
}
