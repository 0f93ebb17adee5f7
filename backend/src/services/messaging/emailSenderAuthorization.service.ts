// Who may write to customers in the company's name.
import { type AnyClient, database } from "../../database.js";
import { badRequest, forbidden, notFound } from "../../errors.js";
import { getUserPrivilegesById } from "../identity/requestIdentity.service.js";
import { isConnected } from "./emailIdentity.service.js";

export type SenderUse = { organizationId: number; legalEntityId: number; userId: number; identityId: number };

/** Whoever administers the company's e-mail may use every mailbox of it, everybody else those that were granted. */
export async function assertCanSend(given: SenderUse, client: AnyClient = database): Promise<true> {
  const { organizationId, legalEntityId, userId, identityId } = given;
  if (![organizationId, legalEntityId, userId, identityId].every((id) => Number.isSafeInteger(id) && id > 0)) {
    throw badRequest("A valid user, sender and company are required");
  }
  const user = await client.user.findFirst({
    where: {
      id: userId,
      organizationId,
      isActive: true,
      organization: { legalEntities: { some: { id: legalEntityId } } },
    },
    select: { id: true },
  });
  if (!user) {
    throw forbidden("This account cannot manage or use the company sender", { code: "EMAIL_SENDER_FORBIDDEN" });
  }
  const identity = await client.emailSendingIdentity.findFirst({
    where: { id: identityId, organizationId, legalEntityId, ...isConnected },
    select: { grants: { where: { userId, organizationId, legalEntityId } } },
  });
  if (!identity) throw notFound("Verified company sender not found");
  const isAdministrator = (await getUserPrivilegesById(userId, client))?.privileges.includes("settings.manage");
  if (!isAdministrator && identity.grants.length === 0) {
    throw forbidden("Ask an administrator to grant you permission to use this company sender", {
      code: "EMAIL_SENDER_PERMISSION_REQUIRED",
    });
  }
  return true;
}
