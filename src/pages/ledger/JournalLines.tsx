// The lines of one entry with its two totals, as they stand in the books.
import { Link } from "react-router";
import { Money } from "../../components/Money.js";
import { DataTable } from "../../design-system/DataTable.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { useCurrencyCatalog } from "../../lib/currencyCatalog.js";
import { useAccountingBook } from "../../lib/useAccountingBook.js";
import { accountName } from "./accountName.js";
import { accountPath } from "./accounts.js";
import type { Journal, JournalLine } from "./journals.js";

type JournalLinesProps = {
  journal: Journal;
  /** The heading on paper. Without one the lines are only shown. */
  printTitle?: string;
};

/**
 * Serves both the unfolded row of the register, without a title, and the page of an entry, where
 * the title also brings the print button. The entry's id is part of the table's id, so the tables
 * of two entries are kept apart.
 */
export function JournalLines({ journal, printTitle }: JournalLinesProps) {
  const translate = useTranslate();
  const codeOf = useLineCurrency();
  // Debit and credit differ only in key and heading, so one function makes both columns and they
  // cannot drift apart. The cells and the column take their currency from the same codeOf.
  const amount = (key: "debit" | "credit", header: string) =>
    ({
      key,
      header,
      type: "money",
      rule: true,
      total: true,
      blankZero: true,
      priority: 1,
      mobileRole: "amount",
      currency: codeOf,
      // Number lets an amount held as text be compared too: "0.00" becomes 0 and the cell stays
      // empty, as React draws nothing for false. A line with 50 in debit and 0 in credit so shows
      // a single figure.
      render: (line: JournalLine) => Number(line[key]) > 0 && <Money value={line[key]} currency={codeOf(line)} />,
    }) as const;
  return (
    <DataTable<JournalLine>
      tableId={`journal-lines-${journal.id}`}
      rows={journal.lines}
      rowNumbers={false}
      resizableColumns={false}
      showPrint={printTitle !== undefined}
      printTitle={printTitle}
      emptyLabel={translate("No lines on this entry.")}
      columns={[
        {
          key: "account",
          header: translate("Account"),
          priority: 1,
          mobileRole: "primary",
          sortKey: "accountId",
          render: ({ accountId, account }) => (
            <Link to={accountPath(accountId)} className="hover:underline">
              {accountName(account)}
            </Link>
          ),
        },
        { key: "memo", header: translate("Memo"), priority: 3 },
        amount("debit", translate("Debit")),
        amount("credit", translate("Credit")),
      ]}
    />
  );
}

/** The code of a line in another currency; none for the company's own. */
function useLineCurrency() {
  const { selectedBook } = useAccountingBook();
  const currencies = useCurrencyCatalog();
  const baseId = selectedBook?.baseCurrency?.id;
  // No code comes back for the base currency, nor for an id that the catalog does not have. Until
  // the book is loaded baseId is undefined, so lines in the company's own currency may carry their
  // code for a moment.
  return ({ currencyId }: { currencyId: number | null }) =>
    currencyId === baseId ? undefined : currencies.find(({ id }) => id === currencyId)?.code;
}
