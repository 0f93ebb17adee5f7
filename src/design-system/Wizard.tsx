// Leads through a few steps, one at a time: a tour, a set-up, an import.
import { type ReactNode, useState } from "react";
import { useTranslate } from "../i18n/useTranslate.js";
import { Button } from "./Button.js";
import { classNames } from "./classNames.js";
import { CheckIcon } from "./icons.js";
import { MotionStage } from "./motion/MotionStage.js";

export type WizardStep = {
  key: string;
  label: string;
  content: ReactNode;
  /** False keeps "Next" waiting: something in the step is missing. */
  isComplete?: boolean;
  /** Runs before the next step shows; a failure keeps the person here. */
  onNext?: () => unknown;
};

type WizardProps = {
  steps: readonly WizardStep[];
  finishLabel?: string;
  onFinish: () => unknown;
  /** Beside the steps, as in set-up, or a plain line of progress above them. */
  showSteps?: boolean;
  className?: string;
};

export function Wizard({ steps, finishLabel, onFinish, showSteps = false, className }: WizardProps) {
  const translate = useTranslate();
  const [index, setIndex] = useState(0);
  const step = steps[Math.min(index, steps.length - 1)];
  if (!step) return null;
  const isLast = index === steps.length - 1;
  const advance = async () => {
    await step.onNext?.();
    if (isLast) await onFinish();
    else setIndex(index + 1);
  };
  return (
    <div className={classNames("flex gap-7", className)}>
      {showSteps && (
        <ol className="w-45 shrink-0 border-e border-line-2 pe-5 max-narrow:hidden">
          {steps.map(({ key, label }, position) => (
            <li
              key={key}
              aria-current={position === index ? "step" : undefined}
              className={classNames(
                "flex h-8.5 items-center gap-2 border-b border-line",
                position === index ? "font-semibold" : position < index ? "text-ink-2" : "text-ink-3",
              )}
            >
              <span className="w-4 text-code tabular-nums">{position < index ? <CheckIcon /> : position + 1}</span>
              {label}
            </li>
          ))}
        </ol>
      )}
      <div className="flex min-w-0 flex-1 flex-col">
        {!showSteps && (
          <p className="mb-3 text-label text-ink-3 tabular-nums">
            {translate("Step {number} of {total}", { number: index + 1, total: steps.length })}
          </p>
        )}
        <MotionStage viewKey={step.key} order={steps.map(({ key }) => key)} className="flex-1">
          {step.content}
        </MotionStage>
        <div className="mt-5 flex justify-end gap-2">
          {index > 0 && <Button onClick={() => setIndex(index - 1)}>{translate("Back")}</Button>}
          <Button variant="primary" disabled={step.isComplete === false} onClick={advance}>
            {isLast ? (finishLabel ?? translate("Finish")) : translate("Next")}
          </Button>
        </div>
      </div>
    </div>
  );
}
