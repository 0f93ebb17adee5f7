// Fields and choices, at rest and when something is wrong.
import { useState } from "react";
import { BaseCurrencyPicker } from "../../components/BaseCurrencyPicker.js";
import { CurrencySelector } from "../../components/CurrencySelector.js";
import { companyContact, companyRegistration } from "../../components/company/companyDetails.js";
import { Money } from "../../components/Money.js";
import { AmountInput } from "../../design-system/AmountInput.js";
import { ChoiceSelect } from "../../design-system/ChoiceSelect.js";
import { Checkbox, RadioGroup, Segments, Switch } from "../../design-system/Choices.js";
import { DateInput } from "../../design-system/DateInput.js";
import { Field, FormError } from "../../design-system/Field.js";
import { FormFields } from "../../design-system/FormFields.js";
import { Input } from "../../design-system/Input.js";
import { MoreDetails } from "../../design-system/MoreDetails.js";
import { SearchableSelect } from "../../design-system/SearchableSelect.js";
import { TextArea } from "../../design-system/TextArea.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { Specimen, SpecimenGroup } from "./Specimen.js";

/**
 * The inputs in the first group are given starting values and keep no state in this component;
 * only the company form is controlled. The Book input has a value without an onChange, so it needs
 * readOnly: React otherwise warns about a value that cannot be changed.
 */
export function FieldSpecimens() {
  const translate = useTranslate();
  // One record serves both lists of company fields, and a key missing from it simply reads as
  // undefined. Each change copies the record and replaces one key, so typing a phone keeps
  // tradeName "Lajward" beside it. The error on phone is a fixed prop and does not depend on what
  // is typed. A key present in both lists would share one value.
  const [company, setCompany] = useState<Record<string, unknown>>({ tradeName: "Lajward" });
  return (
    <>
      <SpecimenGroup title={translate("Fields")}>
        <Field label={translate("Reference")} className="w-40" required>
          <Input defaultValue="WD-211" />
        </Field>
        <Field label={translate("Quantity")} className="w-30">
          <Input type="number" defaultValue="24" />
        </Field>
        <Field label={translate("Due date")} error={translate("Earlier than the invoice date")} className="w-50">
          <Input defaultValue="20 Dec 2026" />
        </Field>
        <Field label={translate("Book")} hint={translate("Set by the open year")} className="w-40">
          <Input readOnly value="1405" />
        </Field>
        <Field label={translate("Notes")} className="w-80">
          <TextArea placeholder={translate("Seen by the customer")} />
        </Field>
        <MoreDetails className="w-full">
          <Field label={translate("Delivery address")} className="w-80">
            <Input />
          </Field>
        </MoreDetails>
        <FormError message={translate("Earlier than the invoice date")} />
      </SpecimenGroup>
      <SpecimenGroup title={translate("Company profile")}>
        <FormFields
          className="w-140"
          fields={[...companyRegistration, ...companyContact]}
          values={company}
          errors={{ phone: translate("Fill this in") }}
          onChange={(key, value) => setCompany({ ...company, [key]: value })}
        />
      </SpecimenGroup>
      <SelectSpecimens />
      <ChoiceSpecimens />
    </>
  );
}

/**
 * Every control here is driven by a state of its own, apart from the two currency pickers, which
 * share one.
 */
function SelectSpecimens() {
  const translate = useTranslate();
  // The day is held as year-month-day text and not as a Date, so no time of day or time zone is
  // attached to it.
  const [day, setDay] = useState("2026-12-26");
  // Held as plain digits in a string, with no separators. Code that wants to calculate with it has
  // to turn it into a number first.
  const [amount, setAmount] = useState("250000");
  // The choice is held as text while the options below carry the numbers 1 to 4, so a lookup from
  // this state to a product has to convert one side before comparing.
  const [product, setProduct] = useState("");
  // The state holds the option's code and not its translated label, so a change of language leaves
  // the choice intact. The cheque option is listed but disabled.
  const [method, setMethod] = useState("cash");
  // Read and written by both the currency selector and the base currency picker: choosing USD in
  // one shows USD in the other. The amount field above them names AFN outright and does not follow
  // this state.
  const [currency, setCurrency] = useState("AFN");
  // Built inside the component because the third status goes through translate; the list is
  // therefore a new array on each render. The status is text, while count is an element, here a
  // price shown as money.
  const products = [
    { value: 1, label: "DC cable 6 mm², red", status: "1,240 m", count: <Money value={62} /> },
    { value: 2, label: "DC cable 6 mm², black", status: "860 m", count: <Money value={62} /> },
    { value: 3, label: "DC cable 4 mm², red", status: translate("Out of stock"), count: <Money value={44} /> },
    { value: 4, label: "Solar panel 550 W, mono", status: "96 pcs", count: <Money value={6850} /> },
  ];
  return (
    <SpecimenGroup title={translate("Days, amounts and lists")}>
      <Field label={translate("Invoice date")} className="w-45">
        <DateInput value={day} onChange={setDay} />
      </Field>
      <Field label={translate("Amount")} className="w-45">
        <AmountInput value={amount} onChange={setAmount} currency="AFN" />
      </Field>
      <Field label={translate("Item")} className="w-100">
        <SearchableSelect value={product} onChange={setProduct} options={products} />
      </Field>
      <Field label={translate("Paid by")} className="w-40">
        <ChoiceSelect
          value={method}
          onChange={setMethod}
          options={[
            { value: "cash", label: translate("Cash") },
            { value: "bank", label: translate("Bank transfer") },
            { value: "cheque", label: translate("Cheque"), disabled: true },
          ]}
        />
      </Field>
      <Field label={translate("Currency")} className="w-60">
        <CurrencySelector
          hasAmounts
          value={currency}
          onChange={setCurrency}
          options={[
            { value: "AFN", label: "AFN" },
            { value: "USD", label: "USD" },
          ]}
        />
      </Field>
      <div className="w-100">
        <BaseCurrencyPicker value={currency} editable onSelect={setCurrency} />
      </div>
    </SpecimenGroup>
  );
}

/**
 * The switch and the radio buttons hand their new value straight to a setter, while the first two
 * check boxes work out the next state themselves and ignore what onChange passes. The Posted box
 * gets only a starting value and has no state here.
 */
function ChoiceSpecimens() {
  const translate = useTranslate();
  const [notifies, setNotifies] = useState(false);
  // The next value is the opposite of the one seen by the current render, not something read from
  // the event.
  const [isRowSelected, setIsRowSelected] = useState(false);
  // One value with three cases feeds two props: "mixed" gives checked false and indeterminate
  // true, "checked" gives true and false, "unchecked" gives false for both. Keeping a single state
  // means the two props can never both be true.
  const [mixed, setMixed] = useState<"mixed" | "checked" | "unchecked">("mixed");
  const [frequency, setFrequency] = useState("daily");
  // Shared by the Payment and the Filters segments, which use the same three values under
  // different labels. Choosing Paid in the filters stores "full" and so moves Payment to In full.
  // A value added to one list needs a counterpart in the other, or that one will have no option to
  // mark.
  const [paid, setPaid] = useState("part");
  // Maps each state to the one that follows a click: mixed, checked, unchecked, then mixed again,
  // so three clicks return to the start. Without "as const" the values would widen to string and
  // setMixed would refuse them.
  const afterMixed = { mixed: "checked", checked: "unchecked", unchecked: "mixed" } as const;
  return (
    <SpecimenGroup title={translate("Choices")}>
      <Specimen label={translate("Switch")}>
        <Switch label={translate("Notifications")} checked={notifies} onChange={setNotifies} />
      </Specimen>
      <Specimen label={translate("Check boxes")}>
        <div className="flex gap-4">
          <Checkbox
            label={translate("Select row")}
            checked={isRowSelected}
            onChange={() => setIsRowSelected(!isRowSelected)}
          />
          <Checkbox
            label={translate("Mixed selection")}
            checked={mixed === "checked"}
            indeterminate={mixed === "mixed"}
            onChange={() => setMixed(afterMixed[mixed])}
          />
          <Checkbox label={translate("Posted")} defaultChecked />
        </div>
      </Specimen>
      <Specimen label={translate("Radio buttons")}>
        <RadioGroup
          legend={translate("Report frequency")}
          value={frequency}
          onChange={setFrequency}
          options={[
            { value: "daily", label: translate("Daily") },
            { value: "monthly", label: translate("Monthly") },
          ]}
        />
      </Specimen>
      <Specimen label={translate("Payment")}>
        <Segments
          legend={translate("Paid now")}
          framed
          value={paid}
          onChange={setPaid}
          options={[
            { value: "nothing", label: translate("Nothing") },
            { value: "part", label: translate("Part") },
            { value: "full", label: translate("In full") },
          ]}
        />
      </Specimen>
      <Specimen label={translate("Filters")}>
        <Segments
          legend={translate("Filters")}
          value={paid}
          onChange={setPaid}
          options={[
            { value: "nothing", label: translate("All"), count: 162 },
            { value: "part", label: translate("Open"), count: 41 },
            { value: "full", label: translate("Paid") },
          ]}
        />
      </Specimen>
    </SpecimenGroup>
  );
}
