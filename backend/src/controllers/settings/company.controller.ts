// The company's profile, the look of its workspace, and its tax codes, over HTTP.
import type { Request } from "express";
import { bookRequestContext } from "../../bookRequestContext.js";
import * as company from "../../services/settings/company.service.js";
import * as tax from "../../services/tax/tax.service.js";
import { answer, bodyOf } from "../_http.js";
import { audited } from "../audited.js";

export const getWorkspaceUi = answer("Load workspace UI failed", (request) =>
  company.getWorkspaceUiTemplate({ legalEntityId: namedCompany(request) }),
);

export const getCompany = answer("Load company failed", (request) =>
  company.getCompanyProfile({ legalEntityId: namedCompany(request) }),
);

/**
 * The result of the update goes back as the answer, while the audit entry gets no more than the
 * names of the changed template fields.
 */
export const updateCompany = answer("Update company failed", async (request) => {
  const legalEntityId = namedCompany(request);
  // Has to be read before the update, or there would be nothing to compare with. If the reading
  // fails, null lets the update go ahead, and the entry then lists no changed fields.
  const before = await company.getWorkspaceUiTemplate({ legalEntityId }).catch(() => null);
  const describe = (profile?: { uiTemplate: object }) => {
    const uiTemplateChangedFields = before && profile ? changedKeys(before.uiTemplate, profile.uiTemplate) : [];
    return { details: uiTemplateChangedFields.length > 0 ? { uiTemplateChangedFields } : null };
  };
  // The company stands after the spread, so the resolved one replaces an empty or zero
  // `legalEntityId` in the body.
  return audited(request, { area: "company", action: "updateCompany", describe }, () =>
    company.updateCompanyProfile({ ...bodyOf(request), legalEntityId }),
  );
});

export const getTaxCodes = answer("Load tax codes failed", ({ query }) => tax.listTaxCodes({ asOf: query.asOf }));

export const getEffectiveTaxRate = answer("Load effective tax rate failed", ({ params, query }) =>
  tax.getEffectiveRate({ taxCodeId: params.taxCodeId, asOf: query.asOf }),
);

export const addTaxRate = answer("Add tax rate failed", (request) => {
  const { rate, startDate, endDate } = bodyOf(request);
  // The tax code comes from the path; one named in the body is not read.
  return tax.addTaxRate({ taxCodeId: request.params.taxCodeId, rate, startDate, endDate });
});

/** The selection of the book has refused every company but the book's own, which is meant where none is named. */
export function namedCompany(request: Request): unknown {
  const { legalEntityId } = bodyOf(request);
  // With `||`, an empty text or 0 counts as not named: a body with "" and a query with 7 give "7",
  // still as text. Without a selected book the result is undefined.
  return legalEntityId || request.query.legalEntityId || bookRequestContext.current()?.legalEntityId;
}

function changedKeys(before: object, after: object): string[] {
  // Keys of both sides, so that a field added or removed counts as changed too: { a: 1, b: 2 }
  // against { a: 1, c: 3 } gives b and c.
  const keys = new Set([...Object.keys(before), ...Object.keys(after)]);
  return [...keys].filter(
    (key) => JSON.stringify(Reflect.get(before, key)) !== JSON.stringify(Reflect.get(after, key)),
  );
}
