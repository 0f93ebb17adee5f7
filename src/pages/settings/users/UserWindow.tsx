// Adds a person to the organisation, or changes what they may do.
import { useState } from "react";
import { RadioGroup, Segments, Switch } from "../../../design-system/Choices.js";
import { Field } from "../../../design-system/Field.js";
import { type FormField, FormFields } from "../../../design-system/FormFields.js";
import { FormWindow } from "../../../design-system/FormWindow.js";
import { ModalSection } from "../../../design-system/ModalParts.js";
import { MoreDetails } from "../../../design-system/MoreDetails.js";
import { PasswordInput } from "../../../design-system/PasswordInput.js";
import { textToTranslate, translate, useTranslate } from "../../../i18n/useTranslate.js";
import { sendJson } from "../../../lib/apiRequest.js";
import { type StoredProfile, useCurrentUser } from "../../../lib/session.js";
import { meetsPasswordRule } from "../../sign-in/signupValidation.js";
import { verifyIdentity } from "../stepUp.js";
import { PrivilegeList } from "./PrivilegeList.js";
import { presetOf, roles } from "./roles.js";
import { handOverLink, type User } from "./users.js";

/**
 * What the window edits. The password always starts empty, also for an existing person, where
 * empty means that it stays unchanged.
 */
type UserForm = {
  name: string;
  email: string;
  password: string;
  role: string;
  isActive: boolean;
  privileges: readonly string[];
};

/**
 * Asked only when a person is added. For an existing one these inputs aren't shown, and the
 * address isn't sent.
 */
const newPerson: readonly FormField[] = [
  { key: "name", label: textToTranslate("Full name"), required: true, maxLength: 120 },
  {
    key: "email",
    label: textToTranslate("Email"),
    type: "email",
    maxLength: 254,
    description: textToTranslate("Without one, the program makes an address from the name."),
  },
];

export function UserWindow({ user, onClose }: { user: User | null; onClose: () => void }) {
  const translate = useTranslate();
  const me = useCurrentUser();
  // Counts only for a new person; inviteOnly below combines the two.
  const [isInvited, setIsInvited] = useState(true);
  // Read once, when the window is first rendered. A different `user` given to the same mounted
  // window wouldn't refill the form. A new person starts as an accountant, with that role's preset
  // rights, so that role and rights agree from the start.
  const [form, setForm] = useState<UserForm>(() =>
    user
      ? { ...user, password: "" }
      : { name: "", email: "", password: "", role: "accountant", isActive: true, privileges: presetOf("accountant") },
  );
  // Builds on the form of the current render, so of two calls in one event the second would undo
  // the first. Fields that change together go into one patch, as role and privileges do below.
  const set = (patch: Partial<UserForm>) => setForm({ ...form, ...patch });
  const inviteOnly = !user && isInvited;

  // Checks first, then asks for the person's own password, then sends. Each way of not saving is a
  // thrown error, so a normal return means that the server took it.
  const save = async () => {
    // Spaces around the text are cut before the checks, so a password of nothing but spaces counts
    // as empty and leaves an existing one in place.
    const given = { ...form, name: form.name.trim(), email: form.email.trim(), password: form.password.trim() };
    const problem = problemOf(given, { isNew: !user, inviteOnly, me });
    if (problem) throw new Error(problem);
    // The question comes after the check, so nobody has to type a password for a form that would
    // be refused anyway.
    const credentials = await verifyIdentity({ title: translate("Confirm that it is you") });
    // A cancelled question gives null. Returning quietly here would look like a finished save, so
    // it is thrown as well.
    if (!credentials) throw new Error(translate("Confirm with your own password to save."));
    const { name, email, password, role, isActive, privileges } = given;
    // The email is left out because only the request for a new person carries it. The proof of
    // identity goes in the same body as the changes.
    const body = { name, password, role, isActive, privileges, inviteOnly, ...credentials };
    // An existing person is changed under their id, and there is no link to hand over, so the work
    // ends here.
    if (user) {
      await sendJson("PUT", `/settings/users/${user.id}`, body);
      return;
    }
    // The answer goes to handOverLink whichever way of signing in was chosen; activationPath is
    // optional in it.
    await handOverLink(await sendJson<{ activationPath?: string }>("POST", "/settings/users", { ...body, email }));
  };
  // An owner gets no "May sign in" switch, and isActive is then sent as it was loaded. Choosing a
  // role replaces the rights with that role's preset, so rights ticked by hand before are lost;
  // those ticked afterwards stay. The role "owner" can be chosen only by an owner, which problemOf
  // checks again on saving.
  return (
    <FormWindow
      size="lg"
      title={user ? user.name || user.email : translate("Add user")}
      submitLabel={user ? translate("Save changes") : translate("Add user")}
      onSubmit={save}
      onClose={onClose}
    >
      <div>
        {!user && (
          <ModalSection>
            <FormFields fields={newPerson} values={form} onChange={(key, value) => set({ [key]: value })} />
            <Segments
              framed
              className="mt-4"
              legend={translate("How they sign in first")}
              value={isInvited ? "link" : "password"}
              onChange={(way) => setIsInvited(way === "link")}
              options={[
                { value: "link", label: translate("Give them a link") },
                { value: "password", label: translate("Set a password") },
              ]}
            />
          </ModalSection>
        )}
        {(user || !isInvited) && (
          <ModalSection title={user ? translate("Sign-in") : undefined}>
            <div className="flex flex-wrap items-end gap-x-6 gap-y-3">
              <Field
                label={user ? translate("New password") : translate("Password")}
                hint={user ? translate("Left empty, the password stays.") : undefined}
                className="w-70"
              >
                <PasswordInput
                  autoComplete="new-password"
                  value={form.password}
                  onChange={(event) => set({ password: event.target.value })}
                />
              </Field>
              {user && user.role !== "owner" && (
                <Switch
                  className="mb-6 h-7.5"
                  label={translate("May sign in")}
                  checked={form.isActive}
                  onChange={(isActive) => set({ isActive })}
                />
              )}
            </div>
          </ModalSection>
        )}
        <ModalSection title={translate("Role")}>
          <RadioGroup
            legend={translate("Role")}
            className="flex-col gap-2 [&_label]:items-start [&_label>span:first-child]:mt-0.5"
            value={form.role}
            onChange={(role) => set({ role, privileges: presetOf(role) })}
            options={roles.map(({ key, label, description }) => ({
              value: key,
              disabled: key === "owner" && me?.role !== "owner",
              label: (
                <span>
                  <span className="block font-medium">{translate(label)}</span>
                  <span className="block text-label text-ink-3">{translate(description)}</span>
                </span>
              ),
            }))}
          />
        </ModalSection>
        <ModalSection>
          <MoreDetails label={translate("{count} permissions", { count: form.privileges.length })}>
            <PrivilegeList
              // A marketer's rights are fixed.
              disabled={form.role === "marketer"}
              chosen={form.privileges}
              onChange={(privileges) => set({ privileges })}
            />
          </MoreDetails>
        </ModalSection>
      </div>
    </FormWindow>
  );
}

/**
 * What the checks need to know beyond the form. `me` is the person who saves, not the one being
 * edited, and may be null.
 */
type Circumstances = { isNew: boolean; inviteOnly: boolean; me: StoredProfile | null };

/**
 * Gives the first problem found, or null when there is none, so the order of the checks decides
 * which message is seen.
 */
function problemOf({ name, email, password, role, privileges }: UserForm, { isNew, inviteOnly, me }: Circumstances) {
  if (!name) return translate("Name is required.");
  // An empty address is allowed, as the field's description promises. The check asks for no more
  // than an "@", and only for a new person, since the address isn't sent otherwise.
  if (isNew && email && !email.includes("@")) return translate("Email must look like a real address.");
  // A new person with a link needs none. A new one without a link does, so even an empty password
  // is put to the rule. For an existing person the rule applies only when something was typed.
  const needsPassword = isNew ? !inviteOnly : password !== "";
  if (needsPassword && !meetsPasswordRule(password)) {
    return translate(
      "Password must be at least 12 characters and include at least three of uppercase, lowercase, number, and symbol.",
    );
  }
  // An owner may grant anything, so the checks below don't concern them. When `me` is null they do
  // apply.
  if (me?.role === "owner") return null;
  if (role === "owner") return translate("Only owner can assign owner role.");
  // Looks at the whole list of rights and not just at what was changed. Someone who isn't an owner
  // is therefore also refused when the person being edited already had "users.manage".
  return privileges.includes("users.manage") ? translate("Only owner can grant users.manage.") : null;
}
