// Says when the server is out of reach, since nothing can be saved until it is back.
import { classNames } from "../../design-system/classNames.js";
import { type Icon, OfflineIcon, SuccessIcon, WarningIcon } from "../../design-system/icons.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { type Connectivity, useConnectivity } from "../../lib/connectivity.js";

const icons: Record<Connectivity, Icon> = { online: SuccessIcon, offline: OfflineIcon, unreachable: WarningIcon };

/** `inline` stands in the frame and always shows; otherwise it floats, and only while something is wrong. */
export function ConnectivityBadge({ inline = false }: { inline?: boolean }) {
  const translate = useTranslate();
  const state = useConnectivity();
  if (state === "online" && !inline) return null;
  const StateIcon = icons[state];
  const words: Record<Connectivity, [label: string, detail: string]> = {
    online: [translate("Connected"), translate("The server answers.")],
    offline: [translate("No connection"), translate("This device is offline. Nothing can be saved until it is back.")],
    unreachable: [translate("Server not reachable"), translate("Your changes stay on this page until it answers.")],
  };
  const [label, detail] = words[state];
  return (
    <span
      role="status"
      aria-live="polite"
      aria-label={`${label}. ${detail}`}
      title={detail}
      data-state={state}
      className={classNames(
        "inline-flex items-center gap-1.5 text-label",
        state === "online" ? "text-ink-3" : "font-medium text-warning",
        !inline && "fixed start-5 bottom-5 z-50 h-8 rounded-float bg-raised px-3 shadow-float",
      )}
    >
      <StateIcon />
      {label}
    </span>
  );
}
