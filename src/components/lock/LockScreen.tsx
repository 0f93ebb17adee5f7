// Covers the workspace while its user is away. What they were doing waits behind it as they left it.
import { type ChangeEvent, useEffect, useLayoutEffect, useRef, useState } from "react";
import { useNavigate } from "react-router";
import { Button } from "../../design-system/Button.js";
import { Field, FormError } from "../../design-system/Field.js";
import { Input } from "../../design-system/Input.js";
import { PasskeyIcon } from "../../design-system/icons.js";
import { useUiLanguage } from "../../i18n/uiLanguage.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { getJson } from "../../lib/apiRequest.js";
import { unlockAppSession } from "../../lib/appLock/appLock.js";
import { markSessionUnlocked, readAppLockConfig } from "../../lib/appLock/appLockConfig.js";
import { clientPlatform } from "../../lib/desktopBridge.js";
import { useCurrentUser } from "../../lib/session.js";
import { signOut } from "../../lib/signOut.js";
import { useSubmission } from "../../lib/useSubmission.js";
import { BiometricModal } from "../access/BiometricModal.js";
import { AuthWorkspaceFrame } from "../auth/AuthWorkspaceFrame.js";

/**
 * Covers the page with a modal dialog until the session is unlocked by PIN, by the device's own
 * check or in another tab, or until the user signs out. LockScreen reads the lock configuration to
 * decide which ways in to offer, PinForm sends the PIN, and useUnlockElsewhere asks the server
 * whenever the tab is returned to. Nothing here takes the screen down after an unlock, so whoever
 * renders it has to do that. PinSetup uses the same pinLength, which keeps the PIN that is chosen
 * as long as the one that is asked for.
 */
export const pinLength = 6;

export function LockScreen() {
  const translate = useTranslate();
  const navigate = useNavigate();
  const user = useCurrentUser();
  const dialog = useRef<HTMLDialogElement>(null);
  useUnlockElsewhere();
  // When legacyRequiresReauthentication is set, the PIN form is left out and the introduction asks
  // for a new sign-in instead.
  const { biometric, legacyRequiresReauthentication } = readAppLockConfig();
  const hasBiometrics = biometric.enabled && biometric.credentialId !== null;
  // Starts open when a credential is registered, so the device asks at once. Closing that prompt
  // leaves the PIN form and the button that opens it again.
  const [isAskingDevice, setIsAskingDevice] = useState(hasBiometrics);
  // The browser's own modal dialog: nothing of the page behind can be reached, by pointer, keyboard or screen reader.
  useLayoutEffect(() => {
    // A layout effect runs before the browser paints, so the workspace does not flash up before
    // the dialog covers it.
    const element = dialog.current;
    element?.showModal();
    return () => element?.close();
  }, []);
  return (
    <dialog
      ref={dialog}
      aria-label={translate("Unlock the workspace")}
      onCancel={(event) => event.preventDefault()}
      onClose={({ currentTarget }) => {
        // Browsers let a second press of Escape through.
        if (!currentTarget.isConnected) return;
        // The cleanup of the effect above closes the dialog too, and its close event comes later,
        // when the element has left the page. showModal throws on a detached dialog, hence the
        // check before it.
        currentTarget.showModal();
        currentTarget.querySelector("input")?.focus();
      }}
      className="fixed inset-0 m-0 size-full max-h-none max-w-none overflow-y-auto bg-page text-body"
    >
      <AuthWorkspaceFrame
        title={user?.name || user?.email || translate("Locked")}
        introduction={
          legacyRequiresReauthentication
            ? translate("The lock of this device has changed. Sign in again to go on.")
            : translate("The workspace is locked. Your work is as you left it.")
        }
        column={<Clock />}
        offersLanguages={false}
      >
        <div className="flex flex-col gap-2.5">
          {!legacyRequiresReauthentication && <PinForm />}
          {hasBiometrics && (
            <Button size="comfortable" icon={PasskeyIcon} onClick={() => setIsAskingDevice(true)}>
              {translate(biometric.label)}
            </Button>
          )}
          <Button size="comfortable" onClick={() => signOut({ navigate })}>
            {translate("Sign out")}
          </Button>
        </div>
      </AuthWorkspaceFrame>
      <BiometricModal
        open={isAskingDevice}
        onClose={() => setIsAskingDevice(false)}
        onUnlocked={() => setIsAskingDevice(false)}
      />
    </dialog>
  );
}

/** Opened in one tab of the browser, the workspace is open in all: the server keeps one lock for them. */
function useUnlockElsewhere(): void {
  useEffect(() => {
    // Only the browser client asks. In the others no listeners are added.
    if (clientPlatform() !== "web") return;
    const check = async () => {
      // A failed request becomes null, which is not an explicit false, so the screen stays locked
      // when the server cannot be reached.
      const status = await getJson<{ locked: boolean }>("/auth/app-lock/status").catch(() => null);
      if (status?.locked === false) markSessionUnlocked();
    };
    // Focus reports the return from another window while this tab stayed visible; visibilitychange
    // reports a switch between tabs.
    window.addEventListener("focus", check);
    document.addEventListener("visibilitychange", check);
    return () => {
      window.removeEventListener("focus", check);
      document.removeEventListener("visibilitychange", check);
    };
  }, []);
}

function PinForm() {
  const translate = useTranslate();
  const [pin, setPin] = useState("");
  const input = useRef<HTMLInputElement>(null);
  // Holds the digits outside React state because change submits in the same event that calls
  // setPin. At the sixth digit the pin of that render still has five, while the ref already has
  // all six.
  const typed = useRef("");
  const { busy, problem, submit } = useSubmission(async () => {
    const given = typed.current;
    if (given.length < pinLength) throw new Error(translate("The PIN has {count} digits.", { count: pinLength }));
    // Empties the box before the request, so after a refusal the next attempt starts from nothing.
    // The PIN being sent lives on in given.
    setPin("");
    if (!(await unlockAppSession({ pin: given }))) throw new Error(translate("This PIN is not correct."));
  });
  const change = (event: ChangeEvent<HTMLInputElement>) => {
    // Drops everything but digits before cutting, so a pasted "12 34-567" becomes "123456".
    const digits = event.target.value.replace(/\D/g, "").slice(0, pinLength);
    typed.current = digits;
    setPin(digits);
    // The last digit submits by itself; the Unlock button leads to the same submit.
    if (digits.length === pinLength) void submit();
  };
  // Puts the cursor in the box at the start and again when a submission has ended, ready for
  // another try.
  useEffect(() => {
    if (!busy) input.current?.focus();
  }, [busy]);
  return (
    <form onSubmit={submit} className="mb-2 flex flex-col gap-4">
      <Field label={translate("PIN")} error={problem && undefined}>
        <Input
          ref={input}
          type="password"
          inputMode="numeric"
          autoComplete="off"
          density="comfortable"
          readOnly={busy}
          value={pin}
          onChange={change}
          className="tracking-[0.5em]"
        />
      </Field>
      <FormError message={problem} />
      <Button type="submit" variant="primary" size="comfortable" busy={busy}>
        {translate("Unlock")}
      </Button>
    </form>
  );
}

/** Who comes back to the desk sees at once how long they were away. */
function Clock() {
  const { locale } = useUiLanguage();
  const read = () => {
    const now = new Date();
    return [
      new Intl.DateTimeFormat(locale, { hour: "numeric", minute: "2-digit" }).format(now),
      new Intl.DateTimeFormat(locale, { weekday: "long", month: "long", day: "numeric" }).format(now),
    ].join("\n");
  };
  // Time and date are kept as one string because React skips the update when the new state equals
  // the old. The clock ticks every second but redraws only when the text changes; a fresh array
  // would differ each time.
  const [text, setText] = useState(read);
  // Without a dependency list the timer is set anew after each render, so read uses the current
  // locale. After a change of language the next tick rewrites the text.
  useEffect(() => {
    const timer = setInterval(() => setText(read()), 1000);
    return () => clearInterval(timer);
  });
  const [time, date] = text.split("\n");
  return (
    <div className="border-t border-b-4 border-line-2 border-b-ink px-10 py-5 [border-bottom-style:double]">
      <p className="text-display tabular-nums">{time}</p>
      <p className="text-heading font-normal text-ink-2">{date}</p>
    </div>
  );
}
