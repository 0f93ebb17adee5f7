// Content that comes from the server, in each of its states: on its way, not reachable, without anything, and there.
import type { ReactNode } from "react";
import { EmptyState, FailedState, SkeletonRows } from "./StateMessage.js";

type LoadStatePanelProps = {
  loading?: boolean;
  error?: unknown;
  isEmpty?: boolean;
  onRetry?: () => unknown;
  /** In place of the usual bars. */
  skeleton?: ReactNode;
  errorTitle?: string;
  empty?: ReactNode;
  children?: ReactNode;
};

export function LoadStatePanel({
  loading,
  error,
  isEmpty,
  onRetry,
  skeleton,
  errorTitle,
  ...given
}: LoadStatePanelProps) {
  if (loading) return skeleton ?? <SkeletonRows />;
  if (error) return <FailedState title={errorTitle} error={error} onRetry={onRetry} />;
  if (isEmpty) return given.empty ?? <EmptyState />;
  return given.children;
}
