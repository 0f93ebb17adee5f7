// Movements of money, the history of a record, and the warning over an incomplete ledger.
import { AccountRoroviNotice } from "../../components/AccountRoroviNotice.js";
import { FeedList, type FeedRow } from "../../components/FeedList.js";
import { HistoryList } from "../../components/RecordHistoryPanel.js";
import { Button } from "../../design-system/Button.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { Specimen, SpecimenGroup } from "./Specimen.js";

/**
 * Both amounts are positive, and direction alone tells money in from money out. Only the first row
 * has a meta, so the list is seen with and without that line.
 */
const movements: FeedRow[] = [
  { id: 1, title: "Hotak Solar Installations", date: "26 Dec", meta: "INV-2631", amount: 186420, direction: "in" },
  { id: 2, title: "City Power", date: "24 Dec", amount: 31960, direction: "out" },
];
/**
 * Entries run from newest to oldest. Only the middle one carries details: its memo goes from
 * "Rent" to "Rent, December" while the amount is 900 on both sides, so one field differs and one
 * does not.
 */
const events = [
  { id: "3", action: "postJournal", at: "2026-12-26T09:42:00Z", actorName: "Farida Rahimi" },
  {
    ...{ id: "2", action: "updateJournal", at: "2026-12-26T09:40:00Z", actorName: "Karim Safi" },
    details: { before: { memo: "Rent", amount: 900 }, after: { memo: "Rent, December", amount: 900 } },
  },
  { id: "1", action: "createJournal", at: "2026-12-25T14:05:00Z", actorName: "Karim Safi" },
];

/**
 * Selection is fixed here: selectedId stays 1 and onSelect does nothing, so the first movement
 * remains the selected one whatever is clicked.
 */
export function FeedSpecimens() {
  const translate = useTranslate();
  // Either name is undefined if the list above is shortened, so each row is spread in only when
  // present, and no undefined entry reaches the list. The verdict is added here because translate
  // exists only inside a component.
  const [received, spent] = movements;
  return (
    <SpecimenGroup title={translate("Movements and history")}>
      <Specimen label={translate("Movements of money")} className="w-110">
        <FeedList
          rows={[
            ...(received ? [{ ...received, verdict: translate("Paid"), verdictTone: "success" as const }] : []),
            ...(spent ? [spent] : []),
          ]}
          selectedId={1}
          onSelect={() => {}}
          renderActions={() => <Button size="small">{translate("Edit")}</Button>}
        />
      </Specimen>
      <Specimen label={translate("History of a record")} className="w-110">
        <HistoryList events={events} />
      </Specimen>
      <Specimen label={translate("Incomplete ledger")} className="w-160">
        <AccountRoroviNotice rorovi={{ complete: false }} />
      </Specimen>
    </SpecimenGroup>
  );
}
