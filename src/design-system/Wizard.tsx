// Leads through a few steps, one at a time: a tour, a set-up, an import.
import { type ReactNode, useEffect, useRef, useState } from "react";
import { useTranslate } from "../i18n/useTranslate.js";
import { useSubmission } from "../lib/useSubmission.js";
import { Button } from "./Button.js";
import { classNames } from "./classNames.js";
import { FormError } from "./Field.js";
import { CheckIcon } from "./icons.js";
import { MotionStage } from "./motion/MotionStage.js";

/**
 * Shows one step of a list at a time inside a form and keeps the position as an index in its own
 * state. Submitting the form awaits the step's own work, then either moves on or, on the last
 * step, finishes; going back only lowers the index. Both moves run through the same function,
 * which also tells the owner the new step's key. After a move, an effect restores the focus if the
 * change of content lost it.
 */
export type WizardStep = {
  /**
   * Must be unique and stay the same between renders: it tells the stage and the focus effect that
   * the step has changed, and StepList finds the current step by it.
   */
  key: string;
  label: string;
  content: ReactNode;
  /** False keeps "Next" waiting: something in the step is missing. */
  isComplete?: boolean;
  /** Runs before the next step shows. What it throws is shown, and keeps the person here. */
  onNext?: () => unknown;
  /**
   * Wins over the finish label too when set on the last step.
   */
  nextLabel?: string;
  /** What the step did stands: nobody comes back to it. */
  isFinal?: boolean;
};

type WizardProps = {
  steps: readonly WizardStep[];
  finishLabel?: string;
  onFinish: () => unknown;
  /** Beside the steps, a plain line of progress above them, or none where the page shows them itself. */
  progress?: "beside" | "above" | "none";
  /**
   * Called on moves forward and back, but not for the step shown first.
   */
  onStep?: (key: string) => void;
  size?: "normal" | "comfortable";
  className?: string;
};

export function Wizard({
  steps,
  finishLabel,
  onFinish,
  progress = "above",
  onStep,
  size = "normal",
  className,
}: WizardProps) {
  const translate = useTranslate();
  const [index, setIndex] = useState(0);
  // The index is held within the list in case it gets shorter: at index 3 with two steps left,
  // steps[1] shows and counts as the last. An empty list gives undefined.
  const step = steps[Math.min(index, steps.length - 1)];
  const isLast = index >= steps.length - 1;
  const show = (next: number) => {
    hasMoved.current = true;
    setIndex(next);
    onStep?.(steps[next]?.key ?? "");
  };
  const { busy, problem, setProblem, submit } = useSubmission(async () => {
    // Awaited first, so a throw here skips both finishing and moving on. The last step's onNext
    // runs as well, before onFinish.
    await step?.onNext?.();
    if (isLast) await onFinish();
    else show(index + 1);
  });
  const form = useRef<HTMLFormElement>(null);
  const hasMoved = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each step takes the focus that went with the one before
  useEffect(() => {
    // Nothing is focused on first showing, nor when an element still holds the focus. The browser
    // falls back to the body when the focused element is removed.
    if (!hasMoved.current || document.activeElement !== document.body) return;
    form.current
      ?.querySelector<HTMLElement>('input:not([type="hidden"], [readonly]), textarea, select, [type="submit"]')
      ?.focus();
  }, [step?.key]);
  // Has to stay below the hooks, which must run in the same order on each render.
  if (!step) return null;
  return (
    <form ref={form} onSubmit={submit} className={classNames("flex gap-7", className)}>
      {progress === "beside" && (
        <StepList
          steps={steps}
          current={step.key}
          className="w-45 shrink-0 border-e border-line-2 pe-5 max-narrow:hidden"
        />
      )}
      <div className="flex min-w-0 flex-1 flex-col">
        {progress === "above" && (
          <p className="mb-3 text-label text-ink-3 tabular-nums">
            {translate("Step {number} of {total}", { number: index + 1, total: steps.length })}
          </p>
        )}
        <MotionStage viewKey={step.key} order={steps.map(({ key }) => key)} className="flex-1">
          {step.content}
        </MotionStage>
        <FormError message={problem} className="mt-4" />
        <div className="mt-5 flex justify-end gap-2">
          {index > 0 && !steps[index - 1]?.isFinal && (
            <Button
              size={size}
              onClick={() => {
                // Going back bypasses submit and onNext, so the problem of the step being left is
                // reset here.
                setProblem("");
                show(index - 1);
              }}
            >
              {translate("Back")}
            </Button>
          )}
          <Button type="submit" variant="primary" size={size} busy={busy} disabled={step.isComplete === false}>
            {step.nextLabel ?? (isLast ? (finishLabel ?? translate("Finish")) : translate("Next"))}
          </Button>
        </div>
      </div>
    </form>
  );
}

type StepListProps = { steps: readonly Pick<WizardStep, "key" | "label">[]; current: string; className?: string };

/**
 * Steps before the current one get a check mark, the rest their number: with the second of three
 * current, the list reads check, 2, 3. A key that matches no step gives -1, so nothing is checked
 * or marked as current.
 */
function StepList({ steps, current, className }: StepListProps) {
  const currentIndex = steps.findIndex(({ key }) => key === current);
  return (
    <ol className={className}>
      {steps.map(({ key, label }, index) => (
        <li
          key={key}
          aria-current={index === currentIndex ? "step" : undefined}
          className={classNames(
            "flex h-8.5 items-center gap-2 border-b border-line",
            index === currentIndex ? "font-semibold" : index < currentIndex ? "text-ink-2" : "text-ink-3",
          )}
        >
          <span className="w-4 text-code tabular-nums">{index < currentIndex ? <CheckIcon /> : index + 1}</span>
          {label}
        </li>
      ))}
    </ol>
  );
}
