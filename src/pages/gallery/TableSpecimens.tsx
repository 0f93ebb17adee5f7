// Tables in every state: changed in place, unfolded, on their way, without records, and refused.
import { useState } from "react";
import { Link } from "react-router";
import { buttonClasses } from "../../design-system/Button.js";
import { DataTable } from "../../design-system/DataTable.js";
import type { PendingEdits } from "../../design-system/table/useTableEdits.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { ApiError } from "../../lib/apiErrors.js";
import { Specimen, SpecimenGroup } from "./Specimen.js";

/**
 * The id also ties a row to its pending edits, which are looked up by it on saving.
 */
type Price = { id: number; product: string; unit: string; price: number; stock: number; isSold: boolean };

/**
 * The units must be among the values offered by the Unit column, "pcs" and "m". The last row has a
 * stock of 0 and is not for sale, so a zero and a switched-off toggle are both on show.
 */
const prices: Price[] = [
  { id: 1, product: "Solar panel 550 W, mono", unit: "pcs", price: 6850, stock: 96, isSold: true },
  { id: 2, product: "Hybrid inverter 5 kW", unit: "pcs", price: 42500, stock: 14, isSold: true },
  { id: 3, product: "DC cable 6 mm², red", unit: "m", price: 62, stock: 1240, isSold: true },
  { id: 4, product: "DC cable 4 mm², red", unit: "m", price: 44, stock: 0, isSold: false },
];

/**
 * One table is drawn for each entry in states, all with the same columns and empty texts, so only
 * rows and error make the difference. Retrying does nothing here, and a failed table stays failed.
 */
export function TableSpecimens() {
  const translate = useTranslate();
  // "as const" keeps "money" as that exact word in the type; without it the property would widen
  // to string.
  const columns = [
    { key: "customer", header: translate("Customer") },
    { key: "total", header: translate("Total"), type: "money" },
  ] as const;
  // Undefined rows mean that the records are still on their way, while an empty array means that
  // there are none. The last two entries have no rows either, and only their error sets them apart
  // from loading. A plain Error stands for a failure and an ApiError with status 403 for a
  // refusal. The label is also the React key, so the four translations must differ from one
  // another.
  const states = [
    { label: translate("Loading"), rows: undefined },
    { label: translate("Empty"), rows: [] },
    { label: translate("Failed"), error: new Error(translate("The server did not answer.")) },
    {
      label: translate("Refused"),
      error: new ApiError("Access denied (needs privilege: invoices.view).", { status: 403 }),
    },
  ];
  return (
    <SpecimenGroup title={translate("Tables")}>
      <Link to="/gallery/list" className={buttonClasses({})}>
        {translate("A list page with 10,000 invoices")}
      </Link>
      <Link to="/gallery/register" className={buttonClasses({})}>
        {translate("A register with its form")}
      </Link>
      <PriceList />
      {states.map(({ label, rows, error }) => (
        <Specimen key={label} label={label} className="w-76">
          <DataTable
            columns={columns}
            rows={rows}
            error={error}
            onRetry={() => {}}
            emptyTitle={translate("No customer invoices yet")}
            emptyDescription={translate("Bill your customers here.")}
          />
        </Specimen>
      ))}
    </SpecimenGroup>
  );
}

/**
 * Stock is the one column without editable, so it is shown but not offered for change. Unfolding a
 * row shows the product name again as its details.
 */
function PriceList() {
  const translate = useTranslate();
  // Saved edits live in this state alone; the prices above stay as they are and return when the
  // table is mounted again.
  const [rows, setRows] = useState(prices);
  // Edits are grouped by row id and hold only the changed fields, which win because they are
  // spread last. With { 2: { price: 43000 } } the inverter goes from 42500 to 43000 and keeps its
  // unit and stock. A row without edits spreads undefined, which adds nothing, so its values stay
  // the same.
  const save = (edits: PendingEdits) => setRows(rows.map((row) => ({ ...row, ...edits[row.id] })));
  return (
    <Specimen label={translate("Changed in place")} className="w-full max-w-240">
      <DataTable<Price>
        rows={rows}
        onSaveEdits={save}
        summaryLabel={translate("Price list")}
        renderDetails={({ product }) => <p className="px-4 py-3 text-ink-2">{product}</p>}
        columns={[
          { key: "product", header: translate("Product"), editable: true, emphasis: "strong" },
          {
            key: "unit",
            header: translate("Unit"),
            editable: true,
            editType: "select",
            editOptions: [
              { value: "pcs", label: translate("Pieces") },
              { value: "m", label: translate("Metres") },
            ],
          },
          { key: "isSold", header: translate("For sale"), type: "boolean", editable: true, editType: "toggle" },
          { key: "stock", header: translate("In stock"), type: "number" },
          { key: "price", header: translate("Price"), type: "money", editable: true, editType: "number" },
        ]}
      />
    </Specimen>
  );
}
