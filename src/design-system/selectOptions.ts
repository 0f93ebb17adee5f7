// What a list offers to choose from, and which of it fits what was typed.
import type { ReactNode } from "react";
import { foldSearchText } from "../lib/foldSearchText.js";

export type SelectOption = {
  value: unknown;
  label: string;
  /** Words that find the option without being shown. */
  keywords?: string;
  /** At the end of the line, to help choosing: what is in stock, what is owed. */
  status?: ReactNode;
  /** A figure after it: a price or a balance. */
  count?: ReactNode;
  disabled?: boolean;
};
export type NormalizedOption = Omit<SelectOption, "value" | "keywords"> & {
  value: string;
  keywords: string;
  /** The number of a record means nothing to people, who type "6" for account 6100. */
  isRecordNumber?: boolean;
};

export function normalizeSelectOptions(options: readonly SelectOption[] | null | undefined): NormalizedOption[] {
  if (!Array.isArray(options)) return [];
  return options.map((option: SelectOption) => ({
    ...option,
    value: String(option.value ?? ""),
    label: String(option.label ?? ""),
    keywords: String(option.keywords ?? ""),
    isRecordNumber: typeof option.value === "number",
  }));
}

const haystacks = new WeakMap<NormalizedOption, string>();

/** The text that is searched: as written, and folded. Kept, since a list of thousands is searched with every letter. */
export function selectOptionHaystack(option: NormalizedOption): string {
  const known = haystacks.get(option);
  if (known !== undefined) return known;
  const text = [option.label, option.keywords, option.isRecordNumber ? "" : option.value].join(" ").toLowerCase();
  const haystack = `${text} ${foldSearchText(text)}`.trim();
  haystacks.set(option, haystack);
  return haystack;
}

/** The options that hold every typed word; those that begin with the text come first. */
export function matchOptions(options: readonly NormalizedOption[], typed: string): NormalizedOption[] {
  const wanted = foldSearchText(typed);
  if (!wanted) return [...options];
  const words = wanted.split(" ");
  const matching = options.filter((option) => {
    const haystack = selectOptionHaystack(option);
    return words.every((word) => haystack.includes(word));
  });
  const begins = (option: NormalizedOption) => selectOptionHaystack(option).startsWith(wanted);
  return [...matching.filter(begins), ...matching.filter((option) => !begins(option))];
}
