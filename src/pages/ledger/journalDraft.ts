// A journal entry while it is being written: a new one, a copy, or the reversal of a posted one.
import { translate } from "../../i18n/useTranslate.js";
import { readLastUsed, rememberLastUsed } from "../../lib/lastUsed.js";
import { localDate } from "../../lib/localDate.js";
import { type Journal, type JournalLine, sharedCurrencyId } from "./journals.js";

/** All as typed. Currency and rate only come with a copied line: without them 100 EUR would become 100 of our own. */
export type DraftLine = {
  accountId: string;
  memo: string;
  projectId: string;
  debit: string;
  credit: string;
  currencyId: string;
  fxRate: string;
};
export type JournalDraft = { postingDate: string; description: string; lines: DraftLine[] };

const dateName = "journal.postingDate";
const halfDayMs = 43_200_000;

export function blankLine(): DraftLine {
  return { accountId: "", memo: "", projectId: "", debit: "", credit: "", currencyId: "", fxRate: "" };
}

/** In the currency of the others, when it is one: nobody means 100 of our own in an entry about euros. */
export function blankLineBeside(lines: readonly DraftLine[]): DraftLine {
  const shared = sharedCurrencyId(lines);
  const { currencyId, fxRate } = lines.find((line) => Number(line.currencyId) === shared) ?? blankLine();
  return { ...blankLine(), currencyId, fxRate };
}

/** Dated as the last entry, since a pile of vouchers is mostly of one day. */
export function newJournalDraft(): JournalDraft {
  const postingDate = String(readLastUsed(dateName, { fallback: localDate(), maxAgeMs: halfDayMs }));
  return { postingDate, description: "", lines: [] };
}

export function rememberPostingDate(postingDate: string): void {
  rememberLastUsed(dateName, postingDate);
}

export function copyOfJournal({ description, lines }: Journal, baseCurrencyId: number | undefined): JournalDraft {
  return {
    postingDate: localDate(),
    description: description ? translate("Copy of {description}", { description }) : "",
    lines: lines.map((line) => draftLineOf(line, baseCurrencyId)),
  };
}

/** What was debited is credited: posted, the two cancel each other out. */
export function reversalOfJournal(journal: Journal, baseCurrencyId: number | undefined): JournalDraft {
  const { entryNumber, description } = journal;
  const number = translate("Reversal of {number}", { number: entryNumber });
  return {
    postingDate: localDate(),
    description: description ? `${number} — ${description}` : number,
    lines: copyOfJournal(journal, baseCurrencyId).lines.map((line) => ({
      ...line,
      debit: line.credit,
      credit: line.debit,
    })),
  };
}

/** What is sent. Lines on which nothing stands are left out. */
export function journalRequest({ postingDate, description, lines }: JournalDraft) {
  return {
    postingDate,
    description: description.trim() || null,
    lines: lines
      .filter(({ accountId, debit, credit }) => Number(accountId) > 0 && (Number(debit) > 0 || Number(credit) > 0))
      .map((line) => ({
        accountId: Number(line.accountId),
        debit: Number(line.debit),
        credit: Number(line.credit),
        memo: line.memo.trim() || null,
        projectId: Number(line.projectId) || null,
        ...(line.currencyId ? { currencyId: Number(line.currencyId), fxRate: Number(line.fxRate) || null } : {}),
      })),
  };
}

function draftLineOf(line: JournalLine, baseCurrencyId: number | undefined): DraftLine {
  const isForeign = line.currencyId !== null && line.currencyId !== baseCurrencyId;
  const amount = (value: string | number) => (Number(value) > 0 ? String(value) : "");
  return {
    accountId: String(line.accountId),
    memo: line.memo ?? "",
    projectId: String(line.projectId ?? ""),
    debit: amount(line.debit),
    credit: amount(line.credit),
    currencyId: isForeign ? String(line.currencyId) : "",
    fxRate: isForeign ? String(line.fxRate ?? "") : "",
  };
}
