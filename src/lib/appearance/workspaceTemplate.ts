// The appearance of the workspace: the company's, with what each person changed for themselves laid over it.
import { useSyncExternalStore } from "react";
import { DEFAULT_UI_TEMPLATE, mergeUiTemplatePayload, type UiTemplate } from "../../../lib/uiTemplate.js";
import { translate } from "../../i18n/useTranslate.js";
import { accountScopedStorageKey } from "../accountStorage.js";
import { ApiError, messageOf } from "../apiErrors.js";
import { getJson, sendJson } from "../apiRequest.js";
import { readStoredRecord, writeStored } from "../browserStorage.js";
import { changeListeners } from "../changeListeners.js";
import { readStoredProfile, userHasPrivilege } from "../session.js";
import { applyAppearance } from "./applyAppearance.js";
import {
  mergePersonalOverrides,
  reconcileOverrides,
  sanitizePersonalOverride,
  type TemplatePatch,
} from "./personalOverride.js";

export type WorkspaceAppearance = {
  /** What the screen shows: company and person together. */
  template: UiTemplate;
  businessType: string | null;
  businessConfig: Record<string, unknown>;
  baseCurrencyCode: string;
  defaultCurrencyCode: string;
  loading: boolean;
  /** Why the last save failed; empty otherwise. */
  error: string;
};
type WorkspaceUi = Partial<Pick<WorkspaceAppearance, "businessType" | "businessConfig">> & {
  uiTemplate?: unknown;
  baseCurrencyCode?: string;
  defaultCurrencyCode?: string;
};

const cacheKey = "accounting.workspaceUi.v1";
const overridesKey = "kelo.appearance.personal.v2";
const olderOverridesKey = "kelo.appearance.personal.v1";

const changes = changeListeners();
/**
 * The company's own template without personal overrides, which state.template already has mixed
 * in. It stays null until loadWorkspaceTemplate has its answer; the cached appearance does not
 * fill it, so company saves are refused until then.
 */
let companyTemplate: UiTemplate | null = null;
/**
 * Replaced as a whole and never mutated: useSyncExternalStore compares snapshots by identity, so a
 * field changed in place would not re-render anything.
 */
let state: WorkspaceAppearance = {
  template: DEFAULT_UI_TEMPLATE,
  businessType: null,
  businessConfig: {},
  baseCurrencyCode: "USD",
  defaultCurrencyCode: "USD",
  loading: true,
  error: "",
};

export function useWorkspaceTemplate() {
  // The snapshot is the whole state, so a component using this hook renders again after every
  // change, whichever field it reads.
  const appearance = useSyncExternalStore(changes.subscribe, readWorkspaceTemplate);
  return { ...appearance, saveWorkspaceTemplate, setBusinessProfile };
}

export function readWorkspaceTemplate(): WorkspaceAppearance {
  return state;
}

/** Shows the appearance kept from the last visit, so that nothing changes its looks while the answer is on its way. */
export function showCachedAppearance(): void {
  const cached = readStoredRecord(accountScopedStorageKey(cacheKey));
  // `loading` stays true here, because the cached answer only bridges the time until the real one.
  if (cached) takeWorkspaceUi(cached);
}

export async function loadWorkspaceTemplate(): Promise<void> {
  const answer = await getJson<WorkspaceUi>("/settings/workspace-ui");
  takeWorkspaceUi(answer);
  companyTemplate = mergeUiTemplatePayload(answer.uiTemplate, null);
  change({ loading: false });
  // The raw answer is cached, not the merged template, so personal overrides are read afresh and
  // laid over it at the next start.
  writeStored(accountScopedStorageKey(cacheKey), JSON.stringify(answer));
}

/** Saves a change for the company, or for this person on this device. Null after a failure, which `error` explains. */
export async function saveWorkspaceTemplate(patch: TemplatePatch, personal = false): Promise<UiTemplate | null> {
  change({ error: "" });
  try {
    // The `await` matters: without it a rejected company save would skip this catch and reach the
    // caller instead of becoming `error` and null.
    return personal ? savePersonal(patch) : await saveForCompany(patch);
  } catch (error) {
    change({ error: messageOf(error, translate("Save failed")) });
    return null;
  }
}

/** The navigation and its words follow the kind of business at once. */
export function setBusinessProfile(businessType: string, businessConfig: Record<string, unknown> = {}): void {
  change({ businessType, businessConfig });
}

function savePersonal(patch: TemplatePatch): UiTemplate {
  const allowed = sanitizePersonalOverride(patch);
  if (!allowed) {
    throw new Error(translate("This setting is company-managed and cannot be saved as a personal override."));
  }
  // Earlier overrides are kept and the new ones laid over them, so a second personal change does
  // not drop the first.
  const overrides = sanitizePersonalOverride(mergePersonalOverrides(readOverrides(), allowed));
  // Storage comes before the screen: when the write fails, the throw leaves the shown template as
  // it was.
  if (!keepOverrides(overrides)) throw new Error(translate("Failed to save local preferences to storage."));
  // Only the new part is applied, since state.template already carries the earlier overrides.
  return show(withOverrides(state.template, allowed));
}

async function saveForCompany(patch: TemplatePatch): Promise<UiTemplate> {
  const user = readStoredProfile();
  if (!userHasPrivilege(user, "settings.manage")) {
    throw new Error(translate("You need settings.manage to save workspace template."));
  }
  if (!companyTemplate) {
    throw new Error(translate("Company appearance is still loading. Wait for it to finish, then save again."));
  }
  const before = state.template;
  // Built on the company's template, not on the shown one, so that this person's overrides are not
  // sent to the server for everybody.
  const next = mergeUiTemplatePayload(companyTemplate, patch);
  const overrides = reconcileOverrides(readOverrides(), patch);
  // Shown before the server answers; `before` is what the catch goes back to. The reconciled
  // overrides are stored only after the request succeeds, so a refused save leaves those in
  // storage untouched.
  show(withOverrides(next, overrides));
  try {
    const body = { legalEntityId: user?.legalEntityId, uiTemplate: next };
    const answer = await sendJson<WorkspaceUi | null>("PUT", "/settings/company", body);
    // The server's version wins over what was sent. An empty answer is allowed and adds nothing of
    // its own.
    companyTemplate = mergeUiTemplatePayload(next, answer?.uiTemplate);
    keepOverrides(overrides);
    if (answer?.businessType) setBusinessProfile(answer.businessType, answer.businessConfig);
    return show(withOverrides(companyTemplate, overrides));
  } catch (error) {
    show(before);
    // These two keep their own message for `error`; whatever else was thrown is reported as a
    // network error.
    throw error instanceof ApiError || error instanceof SyntaxError ? error : new Error(translate("Network error"));
  }
}

function takeWorkspaceUi(ui: WorkspaceUi): void {
  // A missing currency falls back, while a missing business type is reset to null. With base "EUR"
  // and no default, both become "EUR"; with neither, the base stays and the default follows it.
  const baseCurrencyCode = ui.baseCurrencyCode ?? state.baseCurrencyCode;
  change({
    businessType: ui.businessType ?? null,
    businessConfig: ui.businessConfig ?? {},
    baseCurrencyCode,
    defaultCurrencyCode: ui.defaultCurrencyCode ?? baseCurrencyCode,
  });
  show(withOverrides(mergeUiTemplatePayload(ui.uiTemplate, null), readOverrides()));
}

function withOverrides(template: UiTemplate, overrides: TemplatePatch | null): UiTemplate {
  const merged = mergeUiTemplatePayload(template, overrides);
  // The densest tables are a person's own choice, which the company's document does not know.
  const density = (overrides?.visualPreferences as { tableDensity?: unknown } | undefined)?.tableDensity;
  return density === "ultra" ? { ...merged, density: "ultra" } : merged;
}

function show(template: UiTemplate): UiTemplate {
  // The document is styled before listeners hear of the change, so components that render in
  // response already find the new appearance in place.
  applyAppearance(template);
  change({ template });
  return template;
}

function readOverrides(): TemplatePatch | null {
  return (
    readStoredRecord(accountScopedStorageKey(overridesKey)) ??
    readStoredRecord(accountScopedStorageKey(olderOverridesKey))
  );
}

function keepOverrides(overrides: TemplatePatch | null): boolean {
  // The older key has to go as well: readOverrides falls back to it, so overrides cleared with
  // null would otherwise return from there. Only the second write decides the result.
  writeStored(accountScopedStorageKey(olderOverridesKey), null);
  return writeStored(accountScopedStorageKey(overridesKey), overrides && JSON.stringify(overrides));
}

function change(patch: Partial<WorkspaceAppearance>): void {
  state = { ...state, ...patch };
  changes.notify();
}
