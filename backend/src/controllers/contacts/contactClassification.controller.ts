// The groups of contacts over HTTP: which there are, and who is in them.
import type { Request } from "express";
import * as classifications from "../../services/contacts/contactClassification.service.js";
import type { CrmContext } from "../../services/contacts/crmCore.service.js";
import { answer, bodyOf } from "../_http.js";
import { askerOf } from "../asker.js";

/**
 * Each handler goes through inContext, which finds out who asks before the service is called with
 * that context and the parts of the request it needs.
 */
export const list = inContext((asker) => classifications.list(asker));
export const create = inContext((asker, request) => classifications.create(asker, bodyOf(request)));
export const assignments = inContext((asker, { query }) => classifications.assignments(asker, query));
export const assign = inContext((asker, request) =>
  classifications.assign(asker, request.params.source, request.params.id, bodyOf(request)),
);

/**
 * Has to stay a function declaration: the constants above call it while the module loads, when a
 * const down here would not be initialised yet.
 */
function inContext(work: (asker: CrmContext, request: Request) => Promise<unknown>) {
  return answer("Contact classification request failed", async (request) => work(await askerOf(request), request));
}
