// The company's policies over HTTP. Secrets come in, and never go out.
import type { Request } from "express";
import { isRecord } from "../../../../lib/isRecord.js";
import * as policies from "../../services/settings/companyPolicySettings.service.js";
import { answer, bodyOf } from "../_http.js";
import { audited } from "../audited.js";
import { namedCompany } from "./company.controller.js";

const area = "settings";

export const getAll = answer("Load company policies failed", (request) => policies.getAll(companyOf(request)));

export const getSection = answer("Load company policy failed", (request) =>
  policies.getSection(sectionOf(request), companyOf(request)),
);

export const updateSection = answer("Save company policy failed", (request) => {
  const section = sectionOf(request);
  const body = bodyOf(request);
  // Takes the fields wrapped or bare: { values: { a: 1 } } and { a: 1 } both give the patch { a: 1
  // }. If `values` is no record, the whole body is the patch.
  const patch = isRecord(body.values) ? body.values : body;
  // Names the changed fields without their values, since a policy may hold secrets. When there is
  // no saved result, the section alone is described.
  const describe = (saved?: { changedFields: string[] }) => ({
    details: { section, ...(saved ? { changedFields: saved.changedFields } : {}) },
  });
  return audited(request, { area, action: "updateCompanyPolicy", describe }, () =>
    policies.updateSection(section, patch, companyOf(request)),
  );
});

export const resetSection = answer("Reset company policy failed", (request) => {
  const section = sectionOf(request);
  // A reset has no list of changed fields to report, so the entry holds just the section.
  return audited(request, { area, action: "resetCompanyPolicy", describe: () => ({ details: { section } }) }, () =>
    policies.resetSection(section, companyOf(request)),
  );
});

/**
 * Turns the path parameter into text without checking that such a section exists; the service gets
 * it as it is.
 */
function sectionOf(request: Request): string {
  return String(request.params.sectionId);
}

function companyOf(request: Request) {
  return { legalEntityId: namedCompany(request) };
}
