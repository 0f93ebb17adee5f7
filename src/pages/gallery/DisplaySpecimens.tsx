// What shows records: amounts, status, badges, and the three states of a list without rows.
import { FxAmount } from "../../components/FxAmount.js";
import { Money } from "../../components/Money.js";
import { Button } from "../../design-system/Button.js";
import { AddIcon } from "../../design-system/icons.js";
import { EmptyState, FailedState, SkeletonRows } from "../../design-system/StateMessage.js";
import { Status } from "../../design-system/Status.js";
import { StatusBadge } from "../../design-system/StatusBadge.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { Specimen, SpecimenGroup } from "./Specimen.js";

/**
 * Lays out four groups of fixed samples: amounts, row statuses, badges, and lists that have no
 * rows. It keeps no state and loads nothing, so each sample depends only on the props written here
 * and on the language. The values are picked to cover different cases: a negative amount with a
 * fraction, an amount that is undefined, and a late status both with and without a paid share. To
 * show a further case, add one more element to its group.
 */
export function DisplaySpecimens() {
  // Words reach the samples already translated, and that includes the message inside the Error
  // given to FailedState, which is made here and not caught from a request. The retry handler is
  // empty because there is nothing to load again. Amounts and statuses are passed as plain values
  // instead, and their components turn them into text.
  const translate = useTranslate();
  return (
    <>
      <SpecimenGroup title={translate("Amounts")}>
        <Specimen label={translate("Own currency")} className="money">
          <Money value={412300} />
        </Specimen>
        <Specimen label={translate("Another currency")} className="money">
          <Money value={6480} currency="EUR" />
        </Specimen>
        <Specimen label={translate("Negative")} className="money">
          <Money value={-348000.5} />
        </Specimen>
        <Specimen label={translate("Converted")} className="money">
          <FxAmount amount={100} currencyCode="EUR" rate={1.1} />
        </Specimen>
        <Specimen label={translate("Not known")} className="money">
          <Money value={undefined} />
        </Specimen>
      </SpecimenGroup>
      <SpecimenGroup title={translate("Status in rows")}>
        <Status status={{ kind: "draft" }} />
        <Status status={{ kind: "sent" }} />
        <Status status={{ kind: "part", paidPercent: 40 }} />
        <Status status={{ kind: "paid" }} />
        <Status status={{ kind: "late", days: 9 }} />
        <Status status={{ kind: "late", days: 1, paidPercent: 50 }} />
        <Status status={{ kind: "voided" }} />
      </SpecimenGroup>
      <SpecimenGroup title={translate("Badges")}>
        <StatusBadge>{translate("Voided")}</StatusBadge>
        <StatusBadge tone="success">{translate("Open")}</StatusBadge>
        <StatusBadge tone="error">{translate("Locked")}</StatusBadge>
        <StatusBadge tone="warning">{translate("Trial")}</StatusBadge>
        <StatusBadge tone="info">{translate("New")}</StatusBadge>
      </SpecimenGroup>
      <SpecimenGroup title={translate("Without rows")}>
        <Specimen label={translate("Loading")} className="w-60">
          <SkeletonRows />
        </Specimen>
        <Specimen label={translate("Empty")} className="w-60">
          <EmptyState
            title={translate("No customer invoices yet")}
            description={translate("Bill your customers here.")}
            action={
              <Button variant="primary" icon={AddIcon}>
                {translate("New invoice")}
              </Button>
            }
          />
        </Specimen>
        <Specimen label={translate("Failed")} className="w-60">
          <FailedState
            title={translate("Could not load invoices")}
            error={new Error(translate("The server did not answer."))}
            onRetry={() => {}}
          />
        </Specimen>
      </SpecimenGroup>
    </>
  );
}
