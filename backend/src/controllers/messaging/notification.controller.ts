// A person's inbox.
import { list, read } from "../../services/messaging/businessNotification.service.js";
import { answer, bodyOf } from "../_http.js";
import { askerOf } from "../asker.js";

/**
 * Shows a person's notifications and marks a single one; both handlers work out the asker first
 * and pass it to the service with the request's own input.
 */
const label = "Notification request failed";

export const getInbox = answer(label, async (request) => list(await askerOf(request), request.query));

export const markNotification = answer(label, async (request) =>
  read(await askerOf(request), request.params.id, bodyOf(request)),
);
