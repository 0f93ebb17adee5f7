// Reads the changes of a company profile from a request: everything that can be judged by the value alone.
import { badRequest } from "../../errors.js";
import { readText } from "../../requestInput.js";
import { instantOrNull, isDateKey } from "../ledger/accountingDate.service.js";
import { normalizeBusinessType } from "./businessConfig.js";

/** The columns to write; undefined for those that the request does not name. `today` is the company's day. */
export function readProfileChanges(input: Record<string, unknown>, today: string) {
  // An absent key gives undefined, while an explicit null still reaches its reader and can clear a
  // column. The reader gets only the value and the key, so the third parameter of lineOrNull keeps
  // its default unless a wrapper sets it.
  const read = <Value>(key: string, reader: (value: unknown, key: string) => Value): Value | undefined =>
    input[key] === undefined ? undefined : reader(input[key], key);
  return {
    name: read("name", readName),
    tradeName: read("tradeName", lineOrNull),
    taxId: read("taxId", lineOrNull),
    registrationNumber: read("registrationNumber", lineOrNull),
    address: read("address", (value, key) => lineOrNull(value, key, 1000)),
    city: read("city", lineOrNull),
    province: read("province", lineOrNull),
    country: read("country", lineOrNull),
    phone: read("phone", lineOrNull),
    companyEmail: read("companyEmail", (value, key) => lineOrNull(value, key, 320)),
    businessType: read("businessType", normalizeBusinessType),
    logoUrl: read("logoUrl", normalizeLogoUrl),
    fiscalYearStartMonth: read("fiscalYearStartMonth", (value, key) => wholeNumber(value, key, 12)),
    fiscalYearStartDay: read("fiscalYearStartDay", (value, key) => wholeNumber(value, key, 31)),
    useCustomFiscalYear: read("useCustomFiscalYear", Boolean),
    allowNegativeInventory: read("allowNegativeInventory", Boolean),
    creditLimitEnabled: read("creditLimitEnabled", Boolean),
    zakatEnabled: read("zakatEnabled", Boolean),
    zakatStartDate: read("zakatStartDate", (value) => readZakatStart(value, today)),
    zakatCalendar: read("zakatCalendar", (value, key) => oneOf(value, key, ["lunar", "solar"])),
    zakatNisabStandard: read("zakatNisabStandard", (value, key) => oneOf(value, key, ["gold", "silver"])),
  };
}

/** The picture itself, a path on this server, or an address on the web. */
export function normalizeLogoUrl(value: unknown): string | null {
  const address = typeof value === "string" ? value.trim() : value;
  // Trimming comes first, so a text of blanks also removes the logo. Undefined is not treated as
  // empty here: a direct caller that passes it gets the refusal below.
  if (address === null || address === "") return null;
  if (typeof address === "string" && (/^(data:image\/|\/)/.test(address) || /^https?:\/\//i.test(address)))
    return address;
  throw badRequest("logoUrl must be a valid image URL or data URL");
}

function readName(value: unknown): string {
  // The label replaces the key that read passes, so a name that is too long is refused as "Company
  // name must be at most 191 characters".
  const name = lineOrNull(value, "Company name");
  // For other text columns null clears the value; here it is refused, because lineOrNull also
  // gives null for an empty name.
  if (!name) throw badRequest("Company name is required");
  return name;
}

function lineOrNull(value: unknown, key: string, longest = 191): string | null {
  const line = readText(value, key);
  // The limit applies to the text that readText returns, and a line of exactly the longest length
  // still passes.
  if (line.length > longest) throw badRequest(`${key} must be at most ${longest} characters`);
  return line || null;
}

function wholeNumber(value: unknown, key: string, most: number): number {
  // Number alone would turn true into 1 and [5] into 5, so only numbers and texts that are not
  // blank are converted.
  const isNumeric = typeof value === "number" || (typeof value === "string" && value.trim() !== "");
  // The 0 lies below the lowest allowed value, so whatever is not numeric fails the range check
  // and needs no branch of its own. "12" becomes 12; "abc" becomes NaN, which isInteger refuses.
  const number = isNumeric ? Number(value) : 0;
  if (!Number.isInteger(number) || number < 1 || number > most) throw badRequest(`${key} must be 1–${most}`);
  return number;
}

function oneOf(value: unknown, key: string, choices: [string, string]): string {
  // The comparison is exact: "Lunar" or " gold" is refused, not corrected.
  const choice = choices.find((allowed) => allowed === value);
  if (!choice) throw badRequest(`${key} must be ${choices.join(" or ")}`);
  return choice;
}

/** Kept as midnight UTC of its day. A day alone is the company's, where today may have begun before it does in UTC. */
function readZakatStart(value: unknown, today: string): Date | null {
  if (value === null || value === "") return null;
  const instant = instantOrNull(value);
  if (!instant) throw badRequest("Invalid zakāt start date");
  // With today at "2026-03-02" and the clock at 2026-03-01T22:00Z, midnight UTC of the 2nd is
  // still two hours ahead, so comparing instants would refuse the company's own day. Comparing as
  // text holds only while both keys are written year first, with padded month and day.
  const isInFuture = isDateKey(value) ? value.trim() > today : instant.getTime() > Date.now();
  if (isInFuture) throw badRequest("The zakāt start date cannot be in the future");
  // The day is cut from the UTC form: 2026-03-01T22:30Z is kept as 2026-03-01T00:00Z, whatever the
  // server's timezone.
  return new Date(instant.toISOString().slice(0, 10));
}
