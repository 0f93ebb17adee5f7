// One thing among several on a settings page: what it is, how it stands, and what can be done with it.
import type { ReactNode } from "react";

type SettingsRowProps = { title: ReactNode; children?: ReactNode; actions?: ReactNode };

export function SettingsRow({ title, children, actions }: SettingsRowProps) {
  return (
    <li className="flex min-h-12 flex-wrap items-center gap-x-4 gap-y-2 border-b border-line py-2 first:pt-0 last:border-0">
      <div className="min-w-60 flex-1">
        <p className="flex flex-wrap items-center gap-2 font-medium">{title}</p>
        {children && <div className="text-label text-ink-3">{children}</div>}
      </div>
      {actions && <div className="flex flex-wrap gap-2">{actions}</div>}
    </li>
  );
}
