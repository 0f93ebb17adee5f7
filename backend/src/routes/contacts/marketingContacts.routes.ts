// The contact center: people register whom they have won, and exchange contacts with Google.
import type { Request } from "express";
import { hourMilliseconds } from "../../../../lib/durations.js";
import * as center from "../../controllers/contacts/marketingContacts.controller.js";
import { createRateLimiter } from "../../middleware/rateLimit.middleware.js";
import { type Route, routeTable } from "../routeTable.js";

const eachPerson = ({ authUserId, ip }: Request) => `${authUserId ?? ""}:${ip}`;
/**
 * Connecting and disconnecting use up the same ten calls an hour of a person, so switching back
 * and forth gains nothing.
 */
const connecting = createRateLimiter({
  ...{ windowMs: hourMilliseconds, max: 10, key: eachPerson },
  code: "GOOGLE_CONTACTS_CONNECT_RATE_LIMITED",
});
/**
 * Import and export share one allowance: after twelve imports within the hour, eight exports are
 * left.
 */
const exchanging = createRateLimiter({
  ...{ windowMs: hourMilliseconds, max: 20, key: eachPerson },
  code: "GOOGLE_CONTACTS_SYNC_RATE_LIMITED",
});

const registration = "/contact-center/contacts/:contactType/:id";

// Registering is not repeated by the usual memory of answers: it keeps a key for as long as the contact exists.
const routes: Route[] = [
  { method: "get", path: "/contact-center/contacts", handler: center.list },
  { method: "get", path: registration, handler: center.get },
  { method: "post", path: "/contact-center/contacts", handler: center.create },
  { method: "post", path: `${registration}/roles`, handler: center.addRole },
  { method: "put", path: registration, handler: center.update },
  { method: "get", path: "/contact-center/google/status", handler: center.googleStatus },
  { method: "post", path: "/contact-center/google/connect", before: [connecting], handler: center.managedElsewhere },
  { method: "post", path: "/contact-center/google/import", before: [exchanging], handler: center.importGoogle },
  { method: "post", path: "/contact-center/google/export", before: [exchanging], handler: center.exportGoogle },
  {
    method: "delete",
    path: "/contact-center/google/connection",
    before: [connecting],
    handler: center.managedElsewhere,
  },
];

/**
 * The privilege is added to the whole list here, so a new route in `routes` is protected without
 * naming it. The callback has to stay outside the list: without a session it could never meet the
 * privilege.
 */
export const marketingContactsRoutes = routeTable([
  ...routes.map((route) => ({ ...route, privilege: "contacts.register" })),
  // Google's redirect brings no session.
  { method: "get", path: "/contact-center/google/callback", before: [connecting], handler: center.googleCallback },
  { method: "get", path: "/admin/marketing-activity", privilege: "marketing.activity.read", handler: center.activity },
]);
