// The currencies that documents can be written in: added, named and removed.
import { useState } from "react";
import { WORLD_CURRENCIES, worldCurrencyByCode } from "../../../../lib/worldCurrencies.js";
import { currencyLabel } from "../../../components/BaseCurrencyPicker.js";
import { Button } from "../../../design-system/Button.js";
import { DataTable } from "../../../design-system/DataTable.js";
import { confirm } from "../../../design-system/dialogs.js";
import { Field } from "../../../design-system/Field.js";
import { type FormField, FormFields } from "../../../design-system/FormFields.js";
import { FormWindow } from "../../../design-system/FormWindow.js";
import { AddIcon, DeleteIcon, EditIcon } from "../../../design-system/icons.js";
import { SearchableSelect } from "../../../design-system/SearchableSelect.js";
import type { MenuItem } from "../../../design-system/ShellDropdownMenu.js";
import { textToTranslate, translate, useTranslate } from "../../../i18n/useTranslate.js";
import { messageOf } from "../../../lib/apiErrors.js";
import { sendJson } from "../../../lib/apiRequest.js";
import { refreshCurrencyCatalog } from "../../../lib/currencyCatalog.js";
import { showToast } from "../../../lib/toasts.js";
import type { Currency, MoneySettings } from "./money.js";

/**
 * Shows the company's currencies in a table and lets a manager add, edit or remove them. There are
 * two ways to add: a window with a searchable list, or one click on a common code, which takes
 * name, symbol and decimals from the world list. Each successful request is followed by a refresh
 * of the shared currency catalog. Failures of the window's save are passed on to the window, while
 * the one-click actions have none and report by toast.
 */
type CurrencyForm = { code: string; name: string; symbol: string; precision: number };

/** What most companies that trade abroad add first: one click each. */
const commonCodes = ["USD", "EUR", "GBP", "JPY", "CAD", "AUD", "CHF", "INR", "MXN"];

/**
 * The option values are text although the precision is a number, so saving turns it back with
 * Number. The code is not among these fields: it is chosen once, when a currency is added.
 */
const fields: readonly FormField[] = [
  { key: "name", label: textToTranslate("Name"), maxLength: 80 },
  { key: "symbol", label: textToTranslate("Symbol"), maxLength: 8 },
  {
    key: "precision",
    label: textToTranslate("Decimal places"),
    type: "select",
    options: [0, 1, 2].map((count) => ({ value: String(count), label: String(count) })),
  },
];

export function CurrencyList({ settings, canManage }: { settings: MoneySettings; canManage: boolean }) {
  const translate = useTranslate();
  // Holds what the window is for: a currency to edit, "new" to add one, or null while it is
  // closed.
  const [edited, setEdited] = useState<Currency | "new" | null>(null);
  const { currencies, baseCurrency, defaultSalesCurrencyId } = settings;
  // Keeps a currency from being offered twice: the quick buttons and the list in the window both
  // leave these codes out.
  const known = currencies.map(({ code }) => code);
  const actionsOf = (currency: Currency): MenuItem[] => {
    const { id, code } = currency;
    // The base currency is tested first, so a currency that is also the sales default gets that
    // reason. A reason takes the place of the menu label and disables the entry; null leaves
    // removal open. With no sales default set, the second test matches no currency.
    const reason =
      id === baseCurrency.id
        ? translate("Functional currency — cannot be removed")
        : id === defaultSalesCurrencyId
          ? translate("Default sales currency — pick another default first")
          : null;
    return [
      { key: "edit", label: translate("Edit {code}", { code }), icon: EditIcon, onClick: () => setEdited(currency) },
      {
        key: "remove",
        label: reason ?? translate("Remove {code}", { code }),
        icon: DeleteIcon,
        tone: "danger",
        disabled: reason !== null,
        // Not awaited, which is fine because removeCurrency catches request failures itself.
        onClick: () => removeCurrency(currency),
      },
    ];
  };
  return (
    <>
      <DataTable<Currency>
        tableId="currencies"
        printTitle={translate("Currencies")}
        rows={currencies}
        rowNumbers={false}
        searchPlaceholder={false}
        rowActions={canManage ? actionsOf : undefined}
        columns={[
          { key: "code", header: translate("Code"), emphasis: "strong", mobileRole: "primary" },
          { key: "name", header: translate("Name"), render: ({ code, name }) => nameOf(code, name) },
          { key: "symbol", header: translate("Symbol") },
          { key: "precision", header: translate("Decimal places"), type: "number" },
        ]}
      />
      {canManage && (
        <div className="mt-3 flex flex-wrap gap-2">
          <Button icon={AddIcon} onClick={() => setEdited("new")}>
            {translate("Add currency")}
          </Button>
          {commonCodes
            .filter((code) => !known.includes(code))
            .map((code) => (
              <Button key={code} variant="plain" title={currencyLabel(code)} onClick={() => addCurrency(code)}>
                <AddIcon />
                {code}
              </Button>
            ))}
        </div>
      )}
      {edited && (
        <CurrencyWindow currency={edited === "new" ? null : edited} known={known} onClose={() => setEdited(null)} />
      )}
    </>
  );
}

type CurrencyWindowProps = { currency: Currency | null; known: readonly string[]; onClose: () => void };

/**
 * Adds when currency is null, otherwise edits. It is mounted only while open, so every opening
 * starts from fresh values.
 */
function CurrencyWindow({ currency, known, onClose }: CurrencyWindowProps) {
  const translate = useTranslate();
  // Read on the first render only; later changes to the currency do not overwrite what is being
  // typed.
  const [form, setForm] = useState<CurrencyForm>(currency ? formOf(currency) : { ...formOf(null) });
  const save = async () => {
    // Splits the code off, since only adding sends it; an edit names the currency by its id. A
    // precision of "0" becomes the number 0, so the comparison below is between numbers.
    const { code, ...changes } = { ...form, precision: Number(form.precision) };
    if (!currency) {
      // Throwing rejects the promise that the window waits for, and no request goes out.
      if (!code) throw new Error(translate("Choose a currency."));
      await sendJson("POST", "/settings/currencies", { code, ...changes });
    } else {
      // Going from 2 decimals to 0 asks first; changing only the symbol does not. Declining sends
      // nothing at all, not even a new name entered alongside.
      if (changes.precision !== currency.precision && !(await confirmPrecision(currency.code))) return;
      await sendJson("PUT", `/settings/currencies/${currency.id}`, changes);
    }
    // Reached only when the request went through, so that amounts elsewhere pick up the new name,
    // symbol or precision.
    await refreshCurrencyCatalog();
  };
  // The limit matches the select above, which goes up to 2: a currency with 3 decimals could not
  // be shown in it.
  const choices = WORLD_CURRENCIES.filter(({ code, precision }) => precision <= 2 && !known.includes(code));
  return (
    <FormWindow
      title={currency ? translate("Edit {code}", { code: currency.code }) : translate("Add currency")}
      submitLabel={currency ? translate("Save") : translate("Add currency")}
      onSubmit={save}
      onClose={onClose}
    >
      {!currency && (
        <Field label={translate("Currency")} required>
          <SearchableSelect
            value={form.code}
            options={choices.map(({ code }) => ({ value: code, label: currencyLabel(code) }))}
            onChange={(code) => setForm(formOf(worldCurrencyByCode(code)))}
          />
        </Field>
      )}
      <FormFields fields={fields} values={form} onChange={(key, value) => setForm({ ...form, [key]: value })} />
    </FormWindow>
  );
}

/**
 * Gives the form's starting values. Null or undefined yields blanks with 2 decimals, which is both
 * the empty form for adding and the result for a code the world list does not know.
 */
function formOf(currency: Omit<Currency, "id"> | null | undefined): CurrencyForm {
  // The defaults here apply to undefined only, so a precision of 0 stays 0. The symbol may also be
  // null and is therefore turned into an empty text below.
  const { code = "", name = "", symbol, precision = 2 } = currency ?? {};
  return { code, name, symbol: symbol ?? "", precision };
}

/** Its English name, as it came with the program, in the language of the screen; a name of the company's own as it is. */
function nameOf(code: string, name: string): string {
  // The label is cut down to the name: "EUR — Euro" leaves "Euro". A code the world list lacks has
  // no name to compare with, so the stored name is returned.
  return name === worldCurrencyByCode(code)?.name ? currencyLabel(code).replace(`${code} — `, "") : name;
}

/**
 * Adds a currency straight from its button, without the window.
 */
async function addCurrency(code: string): Promise<void> {
  // An unknown code still gives a complete request, with the code as its name, no symbol and 2
  // decimals.
  const { name, symbol, precision } = worldCurrencyByCode(code) ?? { name: code, symbol: "", precision: 2 };
  try {
    await sendJson("POST", "/settings/currencies", { code, name, symbol, precision });
    await refreshCurrencyCatalog();
  } catch (failure) {
    showToast({ message: messageOf(failure), tone: "error" });
  }
}

/**
 * Resolves to true only if the person agrees; the caller asks only when the number really differs.
 */
function confirmPrecision(code: string): Promise<boolean> {
  return confirm({
    title: translate("Change {code} precision?", { code }),
    description: translate(
      "Changing decimal precision can affect how currency amounts appear. Review existing documents and reports before continuing.",
    ),
    confirmLabel: translate("Change precision"),
  });
}

/**
 * Asks, deletes, then refreshes. The question names the currency as the table does, or by its code
 * if it has no name.
 */
async function removeCurrency({ id, code, name }: Currency): Promise<void> {
  const isSure = await confirm({
    title: translate("Remove {code}?", { code }),
    description: translate(
      "{name} will be removed from this organization, along with any exchange rates quoted against it. Documents already posted in {code} are unaffected, and the currency can be added again later.",
      { name: nameOf(code, name) || code, code },
    ),
    confirmLabel: translate("Remove currency"),
    variant: "danger",
  });
  if (!isSure) return;
  try {
    await sendJson("DELETE", `/settings/currencies/${id}`);
    // Skipped when the deletion fails, as the catalog has then not changed.
    await refreshCurrencyCatalog();
  } catch (failure) {
    showToast({ message: messageOf(failure), tone: "error" });
  }
}
