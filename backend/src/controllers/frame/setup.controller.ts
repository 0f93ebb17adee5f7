// Makes the company ready for postings on request, and answers its record.
import { setupAccountsService } from "../../services/frame/setup.service.js";
import { answer } from "../_http.js";
import { audited } from "../audited.js";

export const setupAccounts = answer("Setup failed", async (request) => {
  const { legalEntityId, legalEntity } = await audited(request, { area: "setup", action: "setupAccounts" }, () =>
    setupAccountsService(),
  );
  return { message: "Accounts setup successfully", data: { legalEntityId, legalEntity: withoutSecrets(legalEntity) } };
});

/** The policies hold the keys of other services. */
function withoutSecrets(company: Awaited<ReturnType<typeof setupAccountsService>>["legalEntity"]) {
  if (!company) return null;
  const { backupPasswordHash: _hash, policySettings: _policies, ...shown } = company;
  return shown;
}
