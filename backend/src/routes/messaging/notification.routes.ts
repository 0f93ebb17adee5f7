// The inbox of whoever is signed in. It takes no privilege, since nobody sees another's.
import * as notifications from "../../controllers/messaging/notification.controller.js";
import { routeTable } from "../routeTable.js";

export const notificationRoutes = routeTable([
  { method: "get", path: "/", handler: notifications.getInbox },
  { method: "patch", path: "/:id", handler: notifications.markNotification },
]);
