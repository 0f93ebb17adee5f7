// A whole page that only says where things stand and what to do next.
import type { ReactNode } from "react";

type StatusPageProps = {
  title: string;
  children?: ReactNode;
  action?: ReactNode;
  /** "alert" is read out at once; "status" when there is a pause. */
  role?: "status" | "alert";
  busy?: boolean;
};

export function StatusPage({ title, children, action, role = "status", busy }: StatusPageProps) {
  return (
    <div role={role} aria-live="polite" aria-busy={busy} className="h-full min-h-60 bg-page p-7 text-ink">
      <h1 className="text-title">{title}</h1>
      {children && <p className="mt-1 max-w-160 text-ink-2">{children}</p>}
      {action && <div className="mt-4 flex flex-wrap gap-2">{action}</div>}
    </div>
  );
}
