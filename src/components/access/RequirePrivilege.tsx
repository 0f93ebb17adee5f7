// Shows its page only to those who may see it. The server refuses the others' requests in any case.
import type { ReactNode } from "react";
import { useTranslate } from "../../i18n/useTranslate.js";
import { useCurrentUser, userHasPrivilege } from "../../lib/session.js";
import { StatusPage } from "../status/StatusPage.js";

type RequirePrivilegeProps = { privilege?: string; anyOf?: readonly string[]; children: ReactNode };

export function RequirePrivilege({ privilege, anyOf = [], children }: RequirePrivilegeProps) {
  const translate = useTranslate();
  const user = useCurrentUser();
  const keys = [privilege, ...anyOf].filter((key) => key !== undefined);
  if (keys.length === 0 || keys.some((key) => userHasPrivilege(user, key))) return children;
  const missing = privilege ?? anyOf.join(` ${translate("or")} `);
  return (
    <StatusPage title={translate("Access denied")} role="alert">
      {translate("Your user does not have permission: {privilege}", { privilege: missing })}
    </StatusPage>
  );
}
