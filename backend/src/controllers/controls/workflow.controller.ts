// Approval policies and requests over HTTP.
import type { Request } from "express";
import type { CrmContext } from "../../services/contacts/crmCore.service.js";
import * as policies from "../../services/controls/workflowPolicy.service.js";
import * as requests from "../../services/controls/workflowRequest.service.js";
import { answer } from "../_http.js";
import { askerOf } from "../asker.js";

/**
 * Passes requests on to the policy service or the approval request service, once inContext has
 * found out who asks. All handlers share one failure message, and ids come from the path.
 */
export const catalogs = inContext((asker) => policies.catalogs(asker));
export const targets = inContext((asker, { query }) => policies.targets(asker, query));
export const listPolicies = inContext((asker) => policies.listPolicies(asker));
/**
 * Creating and changing use the same savePolicy; undefined in place of the id stands for a policy
 * that does not exist yet.
 */
export const createPolicy = inContext((asker, { body }) => policies.savePolicy(asker, undefined, body));
export const changePolicy = inContext((asker, { params, body }) => policies.savePolicy(asker, params.id, body));
export const listRequests = inContext((asker, { query }) => requests.listRequests(asker, query));
export const requestApproval = inContext((asker, { body }) => requests.requestApproval(asker, body));
export const requestDetail = inContext((asker, { params }) => requests.detail(asker, params.id));
export const decide = inContext((asker, { params, body }) => requests.decide(asker, params.id, body));

/**
 * The handlers above call this while the module loads, which works because function declarations
 * are hoisted. If askerOf rejects, the service is not called.
 */
function inContext(work: (asker: CrmContext, request: Request) => Promise<unknown>) {
  return answer("Approval workflow failed", async (request) => work(await askerOf(request), request));
}
