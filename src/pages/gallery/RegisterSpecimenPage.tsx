// A register of simple records, with its form and its keys. What is changed here lasts until the page closes.
import { useState } from "react";
import { Money } from "../../components/Money.js";
import { ListPage } from "../../design-system/ListPage.js";
import { ModalStat } from "../../design-system/ModalParts.js";
import { useTranslate } from "../../i18n/useTranslate.js";

/**
 * A null budget means that none is set, which differs from a budget of 0. isActive is what
 * archiving turns off: the record stays in the list, whereas a bulk delete takes it out.
 */
type Department = { id: number; name: string; code: string; budget: number | null; isActive: boolean };

/**
 * Starting rows only. The updates below build new arrays and leave this one untouched, so opening
 * the page again brings back these three. Office shows a missing budget and an inactive record.
 */
const first: Department[] = [
  { id: 1, name: "Warehouse", code: "WH", budget: 850000, isActive: true },
  { id: 2, name: "Installation", code: "INST", budget: 1200000, isActive: true },
  { id: 3, name: "Office", code: "OFF", budget: null, isActive: false },
];

/**
 * A new record starts with id 0, which is replaced on saving by the highest id plus one: after 1,
 * 2 and 3 comes 4, placed at the top. The 0 given to Math.max makes the first id 1 when the list
 * is empty, where the result would otherwise be minus infinity. Saving an edit replaces the whole
 * record, so the form must return all its fields.
 */
export function RegisterSpecimenPage() {
  const translate = useTranslate();
  // Saving, archiving and deleting pass a function to the setter, so each works on the latest list
  // and two in a row do not undo one another.
  const [departments, setDepartments] = useState(first);
  return (
    <ListPage<Department>
      eyebrow={translate("Component gallery")}
      title={translate("Departments")}
      rows={departments}
      searchPlaceholder={translate("Search name or code")}
      createLabel={translate("New department")}
      makeNew={() => ({ id: 0, name: "", code: "", budget: null, isActive: true })}
      columns={[
        { key: "name", header: translate("Name"), mobileRole: "primary", emphasis: "strong" },
        { key: "code", header: translate("Code") },
        { key: "isActive", header: translate("Active"), type: "boolean" },
        { key: "budget", header: translate("Budget"), type: "money", total: true },
      ]}
      fields={[
        { key: "name", label: translate("Name"), required: true },
        { key: "code", label: translate("Code") },
        { key: "budget", label: translate("Budget"), type: "number" },
      ]}
      inspector={({ name, budget }) => (
        <>
          <h2 className="text-heading">{name}</h2>
          <ModalStat label={translate("Budget")} value={<Money value={budget} />} className="mt-3" />
        </>
      )}
      onSave={(values, mode) =>
        setDepartments((all) =>
          mode === "create"
            ? [{ ...values, id: Math.max(0, ...all.map(({ id }) => id)) + 1 }, ...all]
            : all.map((one) => (one.id === values.id ? values : one)),
        )
      }
      onArchive={({ id }) =>
        setDepartments((all) => all.map((one) => (one.id === id ? { ...one, isActive: false } : one)))
      }
      onBulkDelete={(keys) => setDepartments((all) => all.filter(({ id }) => !keys.includes(id)))}
    />
  );
}
