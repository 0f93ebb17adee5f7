// Where the signed-in person is signed in, and how their account was used lately.
import { useQuery } from "@tanstack/react-query";
import { useState } from "react";
import { Button } from "../../../design-system/Button.js";
import { FailedState, SkeletonRows } from "../../../design-system/StateMessage.js";
import { StatusBadge } from "../../../design-system/StatusBadge.js";
import { translate, useTranslate } from "../../../i18n/useTranslate.js";
import { getJson, sendJson } from "../../../lib/apiRequest.js";
import { formatDateTime } from "../../../lib/dateTimeFormat.js";
import { SettingsPage, SettingsSection } from "../SettingsPage.js";
import { SettingsRow } from "../SettingsRow.js";
import { takeProvenStep } from "../stepUp.js";
import { describeSignInEvent, type SignInEvent } from "./describeSignInEvent.js";

/**
 * Shows where the person is signed in and their recent sign-in activity, and lets them end
 * sessions or change the trust in a device. Sessions and history are loaded by two separate
 * queries, so one can fail while the other still shows. The actions at the end of the code each go
 * through takeProvenStep, which hands over the credentials that are sent with the request. Their
 * result returns to the page, which loads the sessions again after a success.
 */
type Session = {
  id: number;
  /**
   * Marks the session this page is used from. It gets no button to sign out here, and it is the
   * one session that can be offered trust.
   */
  current: boolean;
  deviceLabel: string;
  /**
   * Null leaves out both the address and the dot before it.
   */
  ipAddress: string | null;
  lastSeenAt: string;
  /**
   * A trusted session offers the removal of trust, whichever device it belongs to.
   */
  trusted: boolean;
  trustExpiresAt: string | null;
};
/**
 * The policy decides only whether trust is offered. Trust already given can be removed even when
 * the policy is off.
 */
type SessionList = { trustedDevicePolicy: { enabled: boolean }; sessions: Session[] };

/**
 * A load error takes the place of the list only when there is no data. If a later reload fails,
 * the sessions already shown stay on the screen.
 */
export function DevicesPage() {
  const translate = useTranslate();
  const { data, error, refetch } = useQuery({
    queryKey: ["my-sessions"],
    queryFn: () => getJson<SessionList>("/auth/sessions"),
  });
  // Not loaded again after an action on a session, since run refreshes the sessions alone. While
  // it loads the list is simply empty, without a skeleton.
  const history = useQuery({
    queryKey: ["sign-in-history"],
    queryFn: () => getJson<{ events: SignInEvent[] }>("/auth/sign-in-history"),
  });
  // Off, the list stops at 10 events; on, slice gets undefined as its end and returns them all.
  // With exactly 10 events there is no button, and with 11 it appears and one event is hidden.
  // Once opened, the list stays open until the page is left.
  const [showsAll, setShowsAll] = useState(false);
  // Takes a step that is already under way, as the click handler calls the action and passes on
  // its promise. A result of false leaves the list as it is.
  const run = async (step: Promise<boolean>) => {
    if (await step) await refetch();
  };
  // Undefined while the sessions load and false when this device is the only one, and both keep
  // the button for the other sessions away.
  const hasOthers = data?.sessions.some(({ current }) => !current);
  return (
    <SettingsPage>
      <SettingsSection
        anchor="sessions"
        title={translate("Signed-in devices")}
        description={translate("Sign out what you do not know, then change your password.")}
      >
        {error && !data ? (
          <FailedState error={error} onRetry={refetch} className="px-0 pt-0" />
        ) : data ? (
          <ul>
            {data.sessions.map((session) => (
              <SettingsRow
                key={session.id}
                title={
                  <>
                    {session.deviceLabel}
                    {session.current && <StatusBadge tone="info">{translate("This device")}</StatusBadge>}
                    {session.trusted && <StatusBadge tone="success">{translate("Trusted")}</StatusBadge>}
                  </>
                }
                actions={
                  <>
                    {session.trusted ? (
                      <Button onClick={() => run(removeTrust(session))}>{translate("Remove trust")}</Button>
                    ) : (
                      session.current &&
                      data.trustedDevicePolicy.enabled && (
                        <Button onClick={() => run(trustThisDevice())}>{translate("Trust this device")}</Button>
                      )
                    )}
                    {!session.current && (
                      <Button variant="danger" onClick={() => run(signOutDevice(session))}>
                        {translate("Sign out")}
                      </Button>
                    )}
                  </>
                }
              >
                {translate("Last seen {time}", { time: formatDateTime(session.lastSeenAt) })}
                {session.ipAddress && (
                  <>
                    {" · "}
                    <bdi dir="ltr">{session.ipAddress}</bdi>
                  </>
                )}
              </SettingsRow>
            ))}
          </ul>
        ) : (
          <SkeletonRows rows={2} />
        )}
        {hasOthers && (
          <Button variant="danger" className="mt-3" onClick={() => run(signOutOthers())}>
            {translate("Sign out other sessions")}
          </Button>
        )}
      </SettingsSection>
      <SettingsSection anchor="history" title={translate("Recent activity")}>
        {history.error && !history.data ? (
          <FailedState error={history.error} onRetry={history.refetch} className="px-0 pt-0" />
        ) : (
          <ul>
            {history.data?.events.slice(0, showsAll ? undefined : 10).map((event) => (
              <li key={event.id} className="flex flex-wrap gap-x-4 border-b border-line py-1.25 last:border-0">
                <span className="min-w-60 flex-1">{describeSignInEvent(event)}</span>
                <span className="text-ink-3">{formatDateTime(event.at)}</span>
              </li>
            ))}
          </ul>
        )}
        {!showsAll && (history.data?.events.length ?? 0) > 10 && (
          <Button variant="plain" className="-ms-3" onClick={() => setShowsAll(true)}>
            {translate("Show more")}
          </Button>
        )}
      </SettingsSection>
    </SettingsPage>
  );
}

/**
 * Sends no list of ids, so what counts as another session is settled where the request is
 * answered, not by the list on the screen. Like the actions below, it stands outside the component
 * and therefore uses the imported translate instead of the hook.
 */
function signOutOthers() {
  return takeProvenStep({ title: translate("Sign out other sessions"), variant: "danger" }, (credentials) =>
    sendJson("POST", "/auth/logout-other-sessions", credentials),
  );
}

/**
 * Ends one session by its id, and names the device in the title so that the person can see which
 * one they picked. The request is made inside the callback, so it is not sent before
 * takeProvenStep supplies the credentials.
 */
function signOutDevice({ id, deviceLabel }: Session) {
  return takeProvenStep(
    { title: translate("Sign out {device}", { device: deviceLabel }), variant: "danger" },
    (credentials) => sendJson("DELETE", `/auth/sessions/${id}`, credentials),
  );
}

/**
 * Addresses the session as "current" and takes no id, which fits the page, where the button
 * appears only beside the session in use.
 */
function trustThisDevice() {
  const question = {
    title: translate("Trust this device"),
    description: translate(
      "Trust is limited to this revocable session and never bypasses sign-in, MFA, permissions, or book security.",
    ),
  };
  return takeProvenStep(question, (credentials) => sendJson("POST", "/auth/sessions/current/trust", credentials));
}

/**
 * Deletes the trust below the session, not the session itself: for id 7 the path is
 * /auth/sessions/7/trust, where signOutDevice uses /auth/sessions/7. Dropping the last part would
 * turn this into a sign-out.
 */
function removeTrust({ id }: Session) {
  return takeProvenStep({ title: translate("Remove trust"), variant: "danger" }, (credentials) =>
    sendJson("DELETE", `/auth/sessions/${id}/trust`, credentials),
  );
}
