// A day, typed in any usual way or picked from the calendar of the language.
import { type KeyboardEvent, useEffect, useRef, useState } from "react";
import { useUiLanguage } from "../i18n/uiLanguage.js";
import { useTranslate } from "../i18n/useTranslate.js";
import {
  addDays,
  addMonths,
  daysOfMonth,
  monthTitle,
  parseDay,
  partsOfDay,
  weekdayNames,
  weekdayOf,
} from "../lib/calendarDays.js";
import { formatDay } from "../lib/dateTimeFormat.js";
import { localDate } from "../lib/localDate.js";
import { Button, IconButton } from "./Button.js";
import { classNames } from "./classNames.js";
import { FloatingPanel } from "./FloatingPanel.js";
import type { FieldControlProps } from "./fieldContext.js";
import { Input, type InputProps } from "./Input.js";
import { BackIcon, DateIcon, ForwardIcon } from "./icons.js";

/**
 * Takes a day as free text or from a month grid and hands it to the parent as a "YYYY-MM-DD" text.
 * What is being typed is kept as a draft beside the parent's value, and is parsed and dropped on
 * blur or Enter, after which the field shows the formatted value again. Typed days, arrow keys and
 * the calendar all pass the same check against the limits before the parent hears of them. The
 * calendar keeps its own focused day and reports only the day that is chosen.
 */
type DateInputProps = FieldControlProps & {
  /** "YYYY-MM-DD", or the empty text. */
  value: string | null | undefined;
  /**
   * Gets a day within the limits, or the empty text once a filled field has been emptied.
   */
  onChange: (day: string) => void;
  /**
   * Both limits are inclusive and compared as text, so they need the same zero-padded form as the
   * value: "2024-05-09" sorts before "2024-05-10", but "2024-5-9" would not.
   */
  min?: string;
  max?: string;
  disabled?: boolean;
  readOnly?: boolean;
  density?: InputProps["density"];
  className?: string;
};

export function DateInput({ value, onChange, min, max, className, ...control }: DateInputProps) {
  const translate = useTranslate();
  const { locale } = useUiLanguage();
  const input = useRef<HTMLInputElement>(null);
  // Null means that nothing is being typed and the formatted value shows. The empty text is a
  // draft too, of a field just emptied, so the two must not be treated alike.
  const [typed, setTyped] = useState<string | null>(null);
  const [isOpen, setIsOpen] = useState(false);
  const isLocked = control.disabled || control.readOnly;

  // A day outside the limits is dropped without a message, and the day already set is not reported
  // again.
  const choose = (day: string) => {
    const isAllowed = (!min || day >= min) && (!max || day <= max);
    if (isAllowed && day !== value) onChange(day);
  };
  const settle = () => {
    if (typed === null) return;
    // Blank text skips the parser and becomes "", which below means clearing. That way it stays
    // apart from text in which no day was found.
    const day = typed.trim() === "" ? "" : parseDay(typed, locale, value || localDate());
    if (day) choose(day);
    else if (day === "" && value) onChange("");
    // The draft goes even if its day was refused. With a max of "2024-05-31", typing a day in June
    // leaves the value alone and the field returns to what it showed before.
    setTyped(null);
  };
  const step = (event: KeyboardEvent<HTMLInputElement>) => {
    const days = event.key === "ArrowUp" ? 1 : event.key === "ArrowDown" ? -1 : 0;
    if (event.key === "Enter") settle();
    if (days === 0 || isLocked) return;
    // Otherwise the browser would also move the caret to the start or end of the text.
    event.preventDefault();
    // Alt with either arrow opens the calendar. Without it the day moves by one, from "2024-02-29"
    // up to "2024-03-01", while an empty field moves by 0 and so starts at today.
    if (event.altKey) setIsOpen(true);
    else choose(addDays(value || localDate(), value ? days : 0));
  };
  return (
    <span className={classNames("relative flex min-w-0", className)}>
      <Input
        {...control}
        ref={input}
        autoComplete="off"
        value={typed ?? formatDay(value, { year: "always" })}
        onChange={(event) => setTyped(event.target.value)}
        onBlur={settle}
        onKeyDown={step}
        className="pe-8 tabular-nums"
      />
      {!isLocked && (
        <IconButton
          icon={DateIcon}
          size="small"
          label={translate("Open the calendar")}
          tabIndex={-1}
          className="absolute end-0.5 top-1/2 -translate-y-1/2 text-ink-3 pointer-coarse:min-h-0"
          onClick={() => setIsOpen(!isOpen)}
        />
      )}
      <FloatingPanel open={isOpen} onClose={() => setIsOpen(false)} anchor={input} label={translate("Calendar")}>
        <Calendar
          value={value || localDate()}
          min={min}
          max={max}
          locale={locale}
          onChoose={(day) => {
            // The limits are checked here as well, because the button for today is not disabled by
            // them.
            choose(day);
            setIsOpen(false);
            // The focus was inside the panel that now closes, so it is put back into the field by
            // hand.
            input.current?.focus();
          }}
        />
      </FloatingPanel>
    </span>
  );
}

type CalendarProps = { value: string; min?: string; max?: string; locale: string; onChoose: (day: string) => void };

/**
 * The defaults stand for no limit in a comparison of texts: "" sorts before any day, and
 * "2024-05-09" sorts before "9999".
 */
function Calendar({ value, min = "", max = "9999", locale, onChoose }: CalendarProps) {
  const translate = useTranslate();
  // The day that holds the focus, which also decides the month on show. It takes the value only
  // when the calendar mounts, and moving it chooses nothing.
  const [current, setCurrent] = useState(value);
  const grid = useRef<HTMLFieldSetElement>(null);
  const days = daysOfMonth(current, locale);
  // Runs on mount too, which brings the focus into the panel. The button to focus is there by
  // then, since the days were drawn from the same current day.
  useEffect(() => {
    grid.current?.querySelector<HTMLElement>(`[data-day="${current}"]`)?.focus();
  }, [current]);
  const move = (event: KeyboardEvent) => {
    // In a right-to-left page the next day lies to the left, so the two side arrows swap.
    const onward = document.documentElement.dir === "rtl" ? -1 : 1;
    const steps: Record<string, string> = {
      ArrowRight: addDays(current, onward),
      ArrowLeft: addDays(current, -onward),
      ArrowDown: addDays(current, 7),
      ArrowUp: addDays(current, -7),
      PageDown: addMonths(current, 1, locale),
      PageUp: addMonths(current, -1, locale),
      Home: days[0] ?? current,
      End: days.at(-1) ?? current,
    };
    const next = steps[event.key];
    if (!next) return;
    // Only for keys in the table. Enter and Space must still press the focused day, and Escape
    // must reach the panel around it.
    event.preventDefault();
    setCurrent(next);
  };
  // Only the first day is given a column and the others flow after it: a weekday index of 3 puts
  // it in column 4. Tab stops at the current day alone, and the arrows do the rest.
  return (
    <div className="p-2">
      <div className="flex items-center justify-between">
        <IconButton
          icon={BackIcon}
          className="turns"
          label={translate("Previous month")}
          onClick={() => setCurrent(addMonths(current, -1, locale))}
        />
        <span className="font-semibold" aria-live="polite">
          {monthTitle(current, locale)}
        </span>
        <IconButton
          icon={ForwardIcon}
          className="turns"
          label={translate("Next month")}
          onClick={() => setCurrent(addMonths(current, 1, locale))}
        />
      </div>
      <fieldset
        ref={grid}
        aria-label={monthTitle(current, locale)}
        onKeyDown={move}
        className="mt-1 grid grid-cols-7 text-center tabular-nums"
      >
        {weekdayNames(locale).map((name, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: some weekdays begin with the same letter
          <span key={index} className="py-1 text-code text-ink-3">
            {name}
          </span>
        ))}
        {days.map((day, index) => (
          <button
            key={day}
            type="button"
            data-day={day}
            tabIndex={day === current ? 0 : -1}
            disabled={day < min || day > max}
            aria-label={formatDay(day, { year: "always" })}
            aria-pressed={day === value}
            onClick={() => onChoose(day)}
            style={index === 0 ? { gridColumnStart: weekdayOf(day, locale) + 1 } : undefined}
            className={classNames(
              "size-8 rounded-control hover:bg-hover disabled:text-ink-3 disabled:opacity-50",
              day === value
                ? "bg-accent text-on-accent hover:bg-accent-hover"
                : day === localDate() && "font-semibold text-accent-text",
            )}
          >
            {partsOfDay(day, locale).day}
          </button>
        ))}
      </fieldset>
      <Button variant="plain" size="small" className="mt-1" onClick={() => onChoose(localDate())}>
        {translate("Today")}
      </Button>
    </div>
  );
}
