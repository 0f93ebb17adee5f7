// Who can sign in, and what each of them may do.
import { useState } from "react";
import { Avatar } from "../../../components/Avatar.js";
import { DataTable } from "../../../design-system/DataTable.js";
import { AddIcon, DeleteIcon, EditIcon, LockIcon, OpenElsewhereIcon } from "../../../design-system/icons.js";
import type { MenuItem } from "../../../design-system/ShellDropdownMenu.js";
import { useTranslate } from "../../../i18n/useTranslate.js";
import { useCurrentUser } from "../../../lib/session.js";
import { SettingsPage } from "../SettingsPage.js";
import { roleDisplayLabel } from "./roles.js";
import { UserWindow } from "./UserWindow.js";
import { deleteUser, issueLink, type User, useUsers } from "./users.js";

/**
 * The edited state alone decides whether the window shows: null keeps it closed, "new" opens it
 * without a user, and a User opens it on that person. The add button, a click on a row and the
 * menu's edit entry only set this state, and closing puts it back to null.
 */
export function UsersPage() {
  const translate = useTranslate();
  const me = useCurrentUser();
  const { data, error, refetch } = useUsers();
  const [edited, setEdited] = useState<User | "new" | null>(null);
  // Runs for one row at a time, because the entries depend on that user's state. A pending user is
  // offered a new activation link where others are offered a password reset, so the two never
  // appear together.
  const actionsOf = (user: User): MenuItem[] => [
    { key: "edit", label: translate("Edit user"), icon: EditIcon, onClick: () => setEdited(user) },
    user.activationPending
      ? {
          key: "invite",
          label: translate("New activation link"),
          icon: OpenElsewhereIcon,
          // The kind must be one of the three strings that issueLink accepts, since it becomes the
          // last part of the request's path.
          onClick: () => issueLink(user, "invite-link"),
        }
      : {
          key: "reset",
          label: translate("Password reset link"),
          icon: OpenElsewhereIcon,
          onClick: () => issueLink(user, "password-reset-link"),
        },
    ...(user.mfaEnabled
      ? [
          {
            key: "mfa",
            label: translate("Second-factor reset link"),
            icon: LockIcon,
            // Offered only where a second factor is on, as there is nothing to reset otherwise.
            onClick: () => issueLink(user, "mfa-reset-link"),
          },
        ]
      : []),
    // Only owners delete, and none of them themselves or each other.
    ...(me?.role === "owner" && user.role !== "owner"
      ? [
          {
            key: "delete",
            label: translate("Delete user"),
            icon: DeleteIcon,
            tone: "danger" as const,
            // While no current user is known, me?.role is undefined and this entry is left out.
            onClick: () => deleteUser(user),
          },
        ]
      : []),
  ];
  // A pending activation is tested first, so an invited person shows as Invited whether isActive
  // is true or false.
  const statusOf = ({ isActive, activationPending }: User) =>
    activationPending ? translate("Invited") : isActive ? translate("Active") : translate("Inactive");
  // The window is keyed by the user's id, or by "new", so changing from one user to another mounts
  // a fresh window instead of carrying typed values over.
  return (
    <SettingsPage isList actions={[{ label: translate("Add user"), icon: AddIcon, onClick: () => setEdited("new") }]}>
      <DataTable<User>
        tableId="users"
        rows={data}
        error={error}
        onRetry={refetch}
        searchPlaceholder={translate("Search name or address")}
        onOpen={setEdited}
        rowActions={actionsOf}
        columns={[
          {
            key: "name",
            header: translate("Full name"),
            emphasis: "strong",
            mobileRole: "primary",
            // The name is cut short when the column is narrow, while the avatar beside it stays
            // outside the truncated span.
            render: ({ name, avatarDataUrl }) => (
              <span className="inline-flex max-w-full items-center gap-2 align-top">
                <Avatar name={name} picture={avatarDataUrl} className="size-5" />
                <span className="truncate">{name}</span>
              </span>
            ),
          },
          { key: "email", header: translate("Email"), render: ({ email }) => <bdi dir="ltr">{email}</bdi> },
          { key: "role", header: translate("Role"), render: ({ role }) => roleDisplayLabel(role) },
          { key: "isActive", header: translate("Status"), mobileRole: "status", render: statusOf },
          { key: "mfaEnabled", header: translate("Second factor"), type: "boolean" },
          { key: "createdAt", header: translate("Added"), type: "datetime", emphasis: "quiet" },
        ]}
      />
      {edited && (
        <UserWindow
          key={edited === "new" ? "new" : edited.id}
          user={edited === "new" ? null : edited}
          onClose={() => setEdited(null)}
        />
      )}
    </SettingsPage>
  );
}
