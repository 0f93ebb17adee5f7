// The last net: when a page cannot be drawn, it says so and keeps what support needs.
import { Component, type ErrorInfo, type ReactNode } from "react";
import { Button } from "../../design-system/Button.js";
import { RefreshIcon } from "../../design-system/icons.js";
import { translate } from "../../i18n/useTranslate.js";

/**
 * Catches errors thrown while the tree below it renders and puts an alert with a reload button and
 * the error text in its place. React calls getDerivedStateFromError first, so that the fallback
 * can be drawn, and componentDidCatch afterwards, which logs the error and adds the component
 * stack. Nothing here sets the failure back to null, so reloading is the way out.
 */
type Failure = { error: unknown; stack: string };

export class ErrorBoundary extends Component<{ children: ReactNode }, { failure: Failure | null }> {
  /**
   * The wrapping object marks the failure, not the error in it: code may throw null, and the
   * fallback must still appear.
   */
  override state: { failure: Failure | null } = { failure: null };

  static getDerivedStateFromError(error: unknown) {
    return { failure: { error, stack: "" } };
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo) {
    console.error("ErrorBoundary caught an error", error, componentStack);
    // Only this later call receives the component stack, so the fallback is drawn a second time
    // with it; a missing stack becomes empty text.
    this.setState({ failure: { error, stack: componentStack ?? "" } });
  }

  override render() {
    const { failure } = this.state;
    if (!failure) return this.props.children;
    return (
      <div role="alert" className="min-h-full bg-page p-7">
        <h1 className="text-title">{translate("Something went wrong.")}</h1>
        <p className="mt-1 max-w-160 text-ink-2">
          {translate(
            "Reload the application to try again. If the problem continues, share the error details with support.",
          )}
        </p>
        <Button variant="primary" icon={RefreshIcon} className="mt-4" onClick={() => window.location.reload()}>
          {translate("Reload")}
        </Button>
        <details className="mt-5 max-w-200 text-ink-2">
          <summary>{translate("Error details")}</summary>
          <pre
            dir="ltr"
            className="mt-2 overflow-auto rounded-control bg-well p-3 text-label whitespace-pre-wrap select-text"
          >
            {String(failure.error)}
            {failure.stack}
          </pre>
        </details>
      </div>
    );
  }
}
