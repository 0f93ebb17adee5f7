// Blocks for whole pieces of work: an entry that must balance, steps in a row, a command with answers.
import { useState } from "react";
import { BalanceIndicator } from "../../components/BalanceIndicator.js";
import { Button } from "../../design-system/Button.js";
import { Wizard } from "../../design-system/Wizard.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { Specimen, SpecimenGroup } from "./Specimen.js";

/**
 * Shows an entry whose credit can be changed against a fixed debit, and a row of steps that leads
 * nowhere. Only the credit is state here; the buttons set it and the indicator gets it anew with
 * each redraw. Finishing the steps runs an empty function.
 */
export function WorkSpecimens() {
  const translate = useTranslate();
  // Begins out of balance: 10000 debit against 1234.56 credit leaves 8765.44. Randomize rounds to
  // whole hundredths, so a draw of 0.5 gives 500000 / 100 = 5000; the other button sets exactly
  // 10000.
  const [credit, setCredit] = useState(1234.56);
  return (
    <SpecimenGroup title={translate("Work")}>
      <Specimen label={translate("Balance of an entry")}>
        <BalanceIndicator lines={[{ debit: 10000 }, { credit }]} />
        <Button onClick={() => setCredit(Math.round(Math.random() * 1_000_000) / 100)}>{translate("Randomize")}</Button>
        <Button className="ms-2" onClick={() => setCredit(10000)}>
          {translate("Balance it")}
        </Button>
      </Specimen>
      <Specimen label={translate("Steps")} className="w-160">
        <Wizard
          progress="beside"
          onFinish={() => {}}
          steps={[
            {
              key: "company",
              label: translate("Company"),
              content: translate("The name that stands on your invoices."),
            },
            { key: "currency", label: translate("Currency"), content: translate("The one your books are kept in.") },
            { key: "done", label: translate("Done"), content: translate("Everything else can wait.") },
          ]}
        />
      </Specimen>
    </SpecimenGroup>
  );
}
