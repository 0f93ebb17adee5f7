// The contact center over HTTP, and the way back from Google.
import type { Request, Response } from "express";
import { field } from "../../errors.js";
import { listContacts } from "../../services/contacts/contactCenterList.service.js";
import * as consent from "../../services/contacts/googleConsent.service.js";
import * as google from "../../services/contacts/googleContacts.service.js";
import { exportToGoogle } from "../../services/contacts/googleExport.service.js";
import { importFromGoogle } from "../../services/contacts/googleImport.service.js";
import { getActivity } from "../../services/contacts/marketingActivity.service.js";
import * as contacts from "../../services/contacts/marketingContacts.service.js";
import { logEvent } from "../../services/frame/audit.service.js";
import { actorMeta, answer, bodyOf } from "../_http.js";
import { audited } from "../audited.js";

/**
 * Serves the contact center and its exchange of contacts with Google. The handlers take the asker
 * from actorOf and pass it to the services; creating and updating leave their event through
 * audited, importing and exporting through logExchange. googleCallback stands apart, as it answers
 * with a redirect and leaves it to nextAddress to work out where to.
 */
const googleFailure = "Google Contacts request failed";

/**
 * The asker's fields are spread last, so that they win over query parameters of the same name:
 * ?canViewAll=true changes nothing for somebody without that right.
 */
export const list = answer("Load contacts failed", (request) =>
  listContacts({ ...request.query, ...actorOf(request) }),
);

export const get = answer("Load contact failed", (request) => {
  const { contactType, id } = request.params;
  return contacts.getContact(contactType, id, actorOf(request));
});

export const create = answer("Create contact failed", async (request, response) => {
  // The key is read from a request header and is undefined when the client sends none.
  const asker = { ...actorOf(request), idempotencyKey: request.get("idempotency-key") };
  const created = await audited(
    request,
    {
      ...{ area: "marketing", action: "createContact", waits: true },
      // Type and id are those of the contact the service returned. After a failure there is no
      // such contact, and the event names none.
      describe: (after) => (after ? aboutContact(after.contactType, after.id, { after }) : {}),
    },
    () => contacts.createContact(bodyOf(request), asker),
  );
  response.status(201);
  return created;
});

export const addRole = answer("Add contact role failed", async (request, response) => {
  const { contactType, id } = request.params;
  const result = await contacts.addRole(contactType, id, bodyOf(request), actorOf(request));
  // A role that was not created by this request is still a success, only answered with 200 instead
  // of 201.
  response.status(result.created ? 201 : 200);
  return result;
});

export const update = answer("Update contact failed", async (request) => {
  const { contactType, id } = request.params;
  // The event receives the whole result of the update as its details, while the client gets only
  // the after part of it.
  const { after } = await audited(
    request,
    {
      ...{ area: "marketing", action: "updateContact", waits: true },
      // Type and id come from the path, so the event names the contact even when the update failed
      // and changed is undefined.
      describe: (changed) => ({ entityType: String(contactType), entityId: String(id), details: changed }),
    },
    () => contacts.updateContact(contactType, id, bodyOf(request), actorOf(request)),
  );
  return after;
});

export const activity = answer("Load marketing activity failed", () => getActivity());

export const googleStatus = answer(googleFailure, (request) => google.status(actorOf(request)));

export const importGoogle = answer(googleFailure, async (request) => {
  const { contactType } = bodyOf(request);
  const result = await importFromGoogle({ ...actorOf(request), contactType });
  // An import that throws never gets here, so this event stands for a finished one. It is awaited,
  // which means the answer comes after it.
  await logExchange(request, "importGoogleContacts", { contactType, ...result });
  return result;
});

export const exportGoogle = answer(googleFailure, async (request) => {
  const result = await exportToGoogle(actorOf(request));
  await logExchange(request, "exportGoogleContacts", result);
  return result;
});

/** The one place to connect or disconnect is where the account itself is linked. */
export const managedElsewhere = answer(googleFailure, (_request, response) => {
  response.status(409);
  return {
    error: "Google connection is managed in Sign-in & security.",
    message: "Connect or disconnect Google from Settings → My Account → Sign-in & security.",
    code: "GOOGLE_CONNECTION_MANAGED_IN_ACCOUNT_SETTINGS",
    settingsPath: "/settings/my-account/security",
  };
});

/** A browser comes here from Google, so it is sent on whatever happens. */
export async function googleCallback(request: Request, response: Response): Promise<void> {
  // A 303 makes the browser fetch the next address with GET.
  response.redirect(303, await nextAddress(request));
}

/**
 * Chooses between three ways: a refusal that comes with a state cancels the consent, everything
 * else is tried as a completion, and whatever either of them throws ends at the error address.
 */
async function nextAddress(request: Request): Promise<string> {
  // A repeated parameter arrives as an array and counts as missing here.
  const given = (name: string) => (typeof request.query[name] === "string" ? request.query[name] : undefined);
  try {
    const state = given("state");
    // The await stands inside the try, so a cancellation that fails reaches the catch as well.
    // With ?error=access_denied&state=abc the consent of abc is cancelled; an error without a
    // state goes on to complete, with state undefined.
    if (given("error") && state) return consent.contactCenterRedirect("error", await consent.cancel({ state }));
    const { ip, userAgent } = actorMeta(request);
    const { tenantSlug } = await consent.complete({ state, code: given("code"), ip, userAgent });
    return consent.contactCenterRedirect("success", tenantSlug);
  } catch (error) {
    // A tenant slug carried by the error comes before that of the request. If what is found is not
    // a string, null is passed on.
    const tenantSlug = field(error, "googleContactsTenantSlug") ?? request.tenant?.slug;
    return consent.contactCenterRedirect("error", typeof tenantSlug === "string" ? tenantSlug : null);
  }
}

/**
 * Without a signed-in user the id is 0 and canViewAll is false, since undefined === true does not
 * hold.
 */
function actorOf({ authUserId = 0, authSession, authUser }: Request) {
  return {
    actorUserId: authUserId,
    sessionId: authSession?.sessionId,
    canViewAll: authUser?.privileges.includes("marketing.activity.read") === true,
  };
}

function aboutContact(contactType: string, id: number, details: object) {
  return { entityType: contactType, entityId: id, details: { contactType, ...details } };
}

function logExchange(request: Request, action: string, details: object) {
  return logEvent({ area: "contacts", action, ...actorMeta(request), details });
}
