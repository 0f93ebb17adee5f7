// The steps of a set-up, ruled like a page of the ledger, in the column beside the form.
import { classNames } from "../../design-system/classNames.js";
import { CheckIcon } from "../../design-system/icons.js";

type StepColumnProps = { steps: readonly { key: string; label: string }[]; current: string };

/**
 * Progress comes from position alone: steps before the current one get a tick, the others their
 * number counted from 1. With the second of three current, the column reads tick, 2, 3.
 */
export function StepColumn({ steps, current }: StepColumnProps) {
  // A key that is in no step gives -1, so nothing is marked as current, nothing is ticked and
  // every step shows its number.
  const currentIndex = steps.findIndex(({ key }) => key === current);
  return (
    <ol className="border-t border-b-4 border-line-2 border-b-ink [border-bottom-style:double]">
      {steps.map(({ key, label }, index) => (
        <li
          key={key}
          aria-current={index === currentIndex ? "step" : undefined}
          className={classNames(
            "flex h-17 items-center gap-5 border-b border-line-2 px-10 text-figure last:border-b-0",
            index === currentIndex ? "text-ink" : "font-normal text-ink-3",
          )}
        >
          <span className="w-5 tabular-nums">
            {index < currentIndex ? <CheckIcon className="size-5 text-accent-text" /> : index + 1}
          </span>
          {label}
        </li>
      ))}
    </ol>
  );
}
