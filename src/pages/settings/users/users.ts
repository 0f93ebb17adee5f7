// The people of the organisation, and the steps that let them in or shut them out.
import { useQuery } from "@tanstack/react-query";
import { confirm } from "../../../design-system/dialogs.js";
import { translate } from "../../../i18n/useTranslate.js";
import { getJson, sendJson } from "../../../lib/apiRequest.js";
import { copyOrShowText } from "../copyOrShowText.js";
import { takeProvenStep } from "../stepUp.js";

/**
 * One row as the server returns it. UsersPage reads activationPending before isActive, so the two
 * flags are not exclusive states.
 */
export type User = {
  id: number;
  name: string;
  email: string;
  avatarDataUrl: string | null;
  isActive: boolean;
  activationPending: boolean;
  hasPassword: boolean;
  mfaEnabled: boolean;
  createdAt: string;
  role: string;
  privileges: string[];
};
/**
 * Holds the path of the link that was made. A second-factor reset also arrives as resetPath.
 */
type Links = { activationPath?: string; resetPath?: string };

/**
 * Components that call this share one cached list under the key ["users"], and code that wants to
 * refresh it must name the same key.
 */
export function useUsers() {
  return useQuery({ queryKey: ["users"], queryFn: () => getJson<User[]>("/settings/users") });
}

/** Whoever gets the link opens it from elsewhere, so it carries the address of this workspace. */
export async function handOverLink({ activationPath, resetPath }: Links): Promise<void> {
  // The activation path wins if both are present, and the label below follows the same choice.
  const path = activationPath ?? resetPath;
  // With neither path there is nothing to copy, so it ends quietly.
  if (!path) return;
  const label = activationPath
    ? translate("Activation link")
    : path.startsWith("/reset-mfa")
      ? translate("Second-factor reset link")
      : translate("Password reset link");
  // A path that begins with a slash replaces the whole path of the current page and keeps its
  // origin.
  await copyOrShowText(new URL(path, window.location.href).href, label);
}

export function issueLink({ id, name }: User, kind: "invite-link" | "password-reset-link" | "mfa-reset-link") {
  // The request sits inside the callback because it needs the credentials that takeProvenStep
  // hands over. The link is handed over within the same step, once the server has answered.
  return takeProvenStep({ title: translate("New link for {name}", { name }) }, async (credentials) =>
    handOverLink(await sendJson<Links>("POST", `/settings/users/${id}/${kind}`, credentials)),
  );
}

export async function deleteUser({ id, name, email }: User): Promise<void> {
  // A user with an empty name is called by email in the question.
  const isSure = await confirm({
    title: translate("Delete user"),
    description: translate("“{name}” will be permanently removed. This cannot be undone.", { name: name || email }),
    confirmLabel: translate("Delete user"),
    variant: "danger",
  });
  // Declining ends here, before any credentials are asked for.
  if (!isSure) return;
  await takeProvenStep({ title: translate("Delete user"), variant: "danger" }, (credentials) =>
    sendJson("DELETE", `/settings/users/${id}`, credentials),
  );
}
