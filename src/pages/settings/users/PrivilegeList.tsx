// The single rights of a person, by area.
import { Checkbox } from "../../../design-system/Choices.js";
import { useTranslate } from "../../../i18n/useTranslate.js";
import { privilegeGroups } from "./roles.js";

type PrivilegeListProps = {
  /**
   * Keys of the rights that are held. The caller owns the list; this component keeps no copy and
   * shows a change only when it comes back through here.
   */
  chosen: readonly string[];
  disabled?: boolean;
  onChange: (chosen: string[]) => void;
};

export function PrivilegeList({ chosen, disabled, onChange }: PrivilegeListProps) {
  const translate = useTranslate();
  // Hands over a new array and leaves `chosen` as it was. With ["a", "b"], toggling "a" gives
  // ["b"], and toggling "c" gives ["a", "b", "c"]. Keys that no group lists have no checkbox but
  // stay in the array.
  const toggle = (key: string) =>
    onChange(chosen.includes(key) ? chosen.filter((other) => other !== key) : [...chosen, key]);
  return (
    <div className="grid grid-cols-2 gap-x-6 gap-y-4 max-narrow:grid-cols-1">
      {privilegeGroups.map(({ title, privileges }) => (
        <fieldset key={title} className="flex flex-col gap-1.5">
          <legend className="mb-1.5 font-semibold">{translate(title)}</legend>
          {privileges.map(({ key, label }) => (
            <Checkbox
              key={key}
              disabled={disabled}
              checked={chosen.includes(key)}
              onChange={() => toggle(key)}
              label={<span title={key}>{translate(label)}</span>}
            />
          ))}
        </fieldset>
      ))}
    </div>
  );
}
