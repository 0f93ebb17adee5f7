// Conditions that rows must meet, written as a sentence each: "Due · at most · 31 December".
import { useTranslate } from "../../i18n/useTranslate.js";
import { Button, IconButton } from "../Button.js";
import { ChoiceSelect } from "../ChoiceSelect.js";
import { DateInput } from "../DateInput.js";
import { Input } from "../Input.js";
import { AddIcon, CloseIcon } from "../icons.js";
import { isRightAligned, type TableColumn } from "./tableColumn.js";
import { type FilterCondition, type FilterOperator, filterOperators } from "./tableFilters.js";

type FilterConditionsProps<Row> = {
  columns: readonly TableColumn<Row>[];
  conditions: readonly FilterCondition[];
  /**
   * Gets the whole new list each time. Nothing is kept in here, so an edit shows only once the
   * caller passes the list back in as conditions.
   */
  onChange: (conditions: FilterCondition[]) => void;
};

export function FilterConditions<Row>({ columns, conditions, onChange }: FilterConditionsProps<Row>) {
  const translate = useTranslate();
  // The Record type makes the compiler ask for a name whenever an operator is added. The order in
  // the select comes from filterOperators, not from here.
  const operatorNames: Record<FilterOperator, string> = {
    contains: translate("contains"),
    is: translate("is"),
    isNot: translate("is not"),
    atLeast: translate("at least"),
    atMost: translate("at most"),
    empty: translate("is empty"),
    filled: translate("is not empty"),
  };
  // A condition is addressed by its position, since two may be equal. Only that one is copied with
  // the patch: change(1, { operator: "is" }) on three conditions leaves the first and third as the
  // same objects.
  const change = (index: number, patch: Partial<FilterCondition>) =>
    onChange(conditions.map((condition, place) => (place === index ? { ...condition, ...patch } : condition)));
  // A new condition starts on this column with "contains" and an empty value. Without columns
  // there is nothing to start on, and the button to add one is left out.
  const first = columns[0];
  return (
    <div className="flex flex-col items-start gap-2">
      {conditions.map((condition, index) => {
        // A condition may name a key that is not among the columns. It is still listed, with the
        // key as its name and a plain text field, so that it can be changed or removed.
        const column = columns.find(({ key }) => key === condition.key);
        const name = column?.header ?? condition.key;
        // These two operators compare with nothing, so the value field is hidden, but the value
        // itself stays in the condition. Going from "contains" with "abc" to "is empty" and back
        // shows "abc" again.
        const needsValue = condition.operator !== "empty" && condition.operator !== "filled";
        // Choosing another column empties the value, because a date kept from the old column would
        // mean nothing in a column of names. The operator is kept, and changing the operator in
        // turn keeps the value.
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: two conditions may be the same
          <div key={index} className="grid w-full grid-cols-[1fr_1fr_auto] gap-1">
            <ChoiceSelect
              aria-label={translate("Column")}
              value={condition.key}
              options={columns.map(({ key, header }) => ({ value: key, label: header ?? key }))}
              onChange={(key) => change(index, { key, value: "" })}
            />
            <ChoiceSelect
              aria-label={translate("Condition on {column}", { column: name })}
              value={condition.operator}
              options={filterOperators.map((value) => ({ value, label: operatorNames[value] }))}
              onChange={(operator) => change(index, { operator })}
            />
            <IconButton
              icon={CloseIcon}
              label={translate("Remove the condition on {column}", { column: name })}
              onClick={() => onChange(conditions.filter((_, place) => place !== index))}
            />
            {needsValue &&
              (column?.type === "date" ? (
                <DateInput
                  aria-label={translate("Value of {column}", { column: name })}
                  density="compact"
                  className="col-span-2"
                  value={condition.value}
                  onChange={(value) => change(index, { value })}
                />
              ) : (
                <Input
                  aria-label={translate("Value of {column}", { column: name })}
                  density="compact"
                  className="col-span-2"
                  inputMode={column && isRightAligned(column) ? "decimal" : undefined}
                  value={condition.value ?? ""}
                  onChange={(event) => change(index, { value: event.target.value })}
                />
              ))}
          </div>
        );
      })}
      {first && (
        <Button
          variant="plain"
          size="small"
          icon={AddIcon}
          className="-ms-2"
          onClick={() => onChange([...conditions, { key: first.key, operator: "contains", value: "" }])}
        >
          {translate("Add a condition")}
        </Button>
      )}
    </div>
  );
}
