// The first minutes of a new workspace: its owner, its company, and the currency of its books.
import { type ReactNode, useEffect, useState } from "react";
import { useNavigate } from "react-router";
import { SetupAccessGuard } from "../../components/access/SetupAccessGuard.js";
import { AuthWorkspaceFrame } from "../../components/auth/AuthWorkspaceFrame.js";
import { StepColumn } from "../../components/auth/StepColumn.js";
import { BaseCurrencyPicker, currencyLabel } from "../../components/BaseCurrencyPicker.js";
import { businessTypeLabel } from "../../components/company/businessTypes.js";
import { Checkbox } from "../../design-system/Choices.js";
import { Wizard, type WizardStep } from "../../design-system/Wizard.js";
import { currentUiLanguage } from "../../i18n/uiLanguage.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { getJson, sendJson } from "../../lib/apiRequest.js";
import { readStoredProfile, useCurrentUser } from "../../lib/session.js";
import { offerTour } from "../../lib/welcomeTour.js";
import { CompanyStep, type SetupForm, startingForm } from "./CompanyStep.js";
import { OwnerStep } from "./OwnerStep.js";
import { registerOwner, startingOwner } from "./registerOwner.js";

/**
 * The form's fields as the server holds them, plus the base currency, which may not be set yet.
 */
type CompanyProfile = SetupForm & { baseCurrency: { code: string } | null };

/**
 * The wizard mounts only when the guard hands over needsOwner, so its first state can be derived
 * from that value.
 */
export function FirstRunSetup() {
  return <SetupAccessGuard>{(needsOwner) => <SetupWizard needsOwner={needsOwner} />}</SetupAccessGuard>;
}

/**
 * Holds what is entered in all steps, so that moving between them loses nothing and the review can
 * show it. The owner is registered on leaving the first step, while the company and currency are
 * saved only at the end.
 */
function SetupWizard({ needsOwner }: { needsOwner: boolean }) {
  const translate = useTranslate();
  const navigate = useNavigate();
  const user = useCurrentUser();
  const [owner, setOwner] = useState(startingOwner);
  const [form, setForm] = useState(startingForm);
  // Here code is what was picked, current is what the books are taken to have, and keep is the
  // tick that skips the choice. USD stands in both until the company has been read.
  const [currency, setCurrency] = useState({ code: "USD", current: "USD", keep: false });
  // Must name the first entry of steps, which is the company once the owner step is cut off.
  const [current, setCurrent] = useState(needsOwner ? "owner" : "company");

  // What the company already has, so that a set-up that was broken off goes on where it stood.
  useEffect(() => {
    // Waits for the company step because there may be no stored profile before the owner is
    // registered. When no owner is needed, it runs on mounting. Coming back to this step runs it
    // again.
    if (current !== "company" || !readStoredProfile()) return;
    getJson<CompanyProfile>("/settings/company").then(
      (company) => {
        // The answer may arrive after typing has begun, so the test uses the form as it is at that
        // moment and leaves it alone once it has a name.
        setForm((typed) => (typed.name ? typed : takeCompany(typed, company)));
        const code = company.baseCurrency?.code;
        // Takes the stored currency only while the choice is untouched. With USD picked and USD
        // current, a stored EUR sets both to EUR; with GBP picked, the pick stays. A failed
        // request is ignored, and the set-up goes on with the values it has.
        if (code)
          setCurrency((chosen) => (chosen.code === chosen.current ? { ...chosen, code, current: code } : chosen));
      },
      () => {},
    );
  }, [current]);

  // Ticking the skip box does not erase the pick, so unticking it brings the picked code back.
  const baseCurrency = currency.keep ? currency.current : currency.code;
  // The order matters: the set-up is marked complete only after the company and the currency have
  // been saved. If a request fails, the later ones are not sent and the wizard stays open.
  const finish = async () => {
    const uiTemplate = { language: currentUiLanguage() };
    // Null numbering is turned into undefined, which JSON leaves out, so no empty value is sent
    // for it.
    await sendJson("PUT", "/settings/company", { ...form, numbering: form.numbering ?? undefined, uiTemplate });
    // An unchanged currency needs no request: with EUR current and EUR picked, or with the skip
    // box ticked, this is passed over.
    if (baseCurrency !== currency.current) await sendJson("PUT", "/settings/base-currency", { code: baseCurrency });
    await sendJson("POST", "/setup/complete");
    offerTour();
    navigate("/", { replace: true });
  };

  // Looked up by the key of the current step, so a new step needs an entry under the same key.
  const texts: Record<string, [title: string, introduction: string]> = {
    owner: [translate("Your account"), translate("You become the owner: you see everything and let others in.")],
    company: [translate("Your company"), translate("This stands on your invoices and reports.")],
    currency: [translate("Base currency"), ""],
    review: [
      translate("Ready to begin"),
      translate("Review the essentials below. Everything here can be changed later in Settings."),
    ],
  };
  // The owner step must stay first, because slice(1) at the end removes it by position when the
  // workspace already has an owner.
  const steps: WizardStep[] = [
    {
      key: "owner",
      label: translate("Your account"),
      content: <OwnerStep owner={owner} onOwner={setOwner} />,
      // The account is created here and not in finish, so that the requests of the later steps
      // come after it.
      onNext: () => registerOwner(owner),
      nextLabel: translate("Create account"),
      isFinal: true,
    },
    {
      key: "company",
      label: translate("Your company"),
      content: <CompanyStep form={form} onForm={setForm} />,
      onNext: () => {
        // Refuses an empty name, one of spaces only, and the placeholder "Default Entity" in any
        // case.
        if (!hasName(form.name)) throw new Error(translate("Enter the name of your company."));
      },
    },
    {
      key: "currency",
      label: translate("Base currency"),
      content: (
        <>
          <div inert={currency.keep} className={currency.keep ? "opacity-50" : undefined}>
            <BaseCurrencyPicker
              value={baseCurrency}
              editable
              withoutHeading
              onSelect={(code) => setCurrency({ ...currency, code })}
            />
          </div>
          <Checkbox
            className="mt-5 items-start"
            checked={currency.keep}
            onChange={(event) => setCurrency({ ...currency, keep: event.target.checked })}
            label={
              <>
                <b className="font-semibold">{translate("Skip for now.")}</b>{" "}
                {translate(
                  "Keep {currency} as the base currency. You can change it later in Settings, up until the first transaction is posted.",
                  { currency: currencyLabel(currency.current) },
                )}
              </>
            }
          />
        </>
      ),
    },
    {
      key: "review",
      label: translate("Ready to begin"),
      content: (
        <dl className="border-t border-line-2">
          <ReviewRow label={translate("Owner")}>{user?.name || owner.name}</ReviewRow>
          <ReviewRow label={translate("Company")}>{form.name}</ReviewRow>
          <ReviewRow label={translate("Business type")}>{translate(businessTypeLabel(form.businessType))}</ReviewRow>
          <ReviewRow label={translate("Base currency")}>{currencyLabel(baseCurrency)}</ReviewRow>
        </dl>
      ),
    },
  ].slice(needsOwner ? 0 : 1);

  // A key without texts gives an empty title and no introduction instead of failing on undefined.
  const [title = "", introduction] = texts[current] ?? [];
  return (
    <AuthWorkspaceFrame
      wide={current !== "owner"}
      title={title}
      introduction={introduction}
      column={<StepColumn steps={steps} current={current} />}
    >
      <Wizard
        steps={steps}
        progress="none"
        size="comfortable"
        finishLabel={translate("Open the books")}
        onStep={setCurrent}
        onFinish={finish}
      />
    </AuthWorkspaceFrame>
  );
}

/**
 * An empty string or a missing value shows as a dash, so a row is never blank.
 */
function ReviewRow({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="flex gap-4 border-b border-line py-2">
      <dt className="w-36 shrink-0 text-ink-3">{label}</dt>
      <dd className="font-medium">{children || "—"}</dd>
    </div>
  );
}

/** A new company carries a name that nobody chose. */
function hasName(name: string): boolean {
  // Trimming and lower case come before the comparison, so " Default Entity " counts as unnamed.
  return !["", "default entity"].includes(name.trim().toLowerCase());
}

/**
 * Merges the stored company into the form without letting unrelated fields in.
 */
function takeCompany(form: SetupForm, company: CompanyProfile): SetupForm {
  // An unnamed company has only its numbering taken over; everything else keeps what the form
  // holds.
  if (!hasName(company.name)) return { ...form, numbering: company.numbering ?? null };
  // Walks the form's keys, not the company's, so baseCurrency and other extras never enter the
  // form or get sent back by finish. A stored null or missing value falls back to the form's,
  // while a stored empty string or false is kept.
  const known = Object.keys(form).map((key) => [key, company[key as keyof SetupForm] ?? form[key as keyof SetupForm]]);
  return Object.fromEntries(known) as SetupForm;
}
