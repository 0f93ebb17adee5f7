// Money that came in and went out, one movement below the other, with what can be done about each.
import type { ReactNode } from "react";
import { classNames } from "../design-system/classNames.js";
import { MoneyInIcon, MoneyOutIcon } from "../design-system/icons.js";
import { EmptyState, SkeletonRows } from "../design-system/StateMessage.js";
import { type BadgeTone, StatusBadge } from "../design-system/StatusBadge.js";
import { useTranslate } from "../i18n/useTranslate.js";
import { Money } from "./Money.js";

export type FeedRow = {
  id: unknown;
  title: string;
  /** As it is to be shown. */
  date?: string;
  meta?: string;
  /** What was found out about it, such as a matching bill. */
  verdict?: string;
  verdictTone?: BadgeTone;
  direction?: "in" | "out";
  /** Its sign does not matter: the direction says it. */
  amount: number;
  currencyCode?: string;
};

type FeedListProps<Row extends FeedRow> = {
  rows?: readonly Row[];
  loading?: boolean;
  emptyLabel?: string;
  selectedId?: unknown;
  onSelect?: (row: Row) => void;
  currencyCode?: string;
  /** Shown while the pointer or the focus is on the row. */
  renderActions?: (row: Row) => ReactNode;
};

export function FeedList<Row extends FeedRow>({
  rows = [],
  loading = false,
  emptyLabel,
  ...props
}: FeedListProps<Row>) {
  const translate = useTranslate();
  if (loading) return <SkeletonRows rows={3} />;
  if (rows.length === 0) return <EmptyState title={emptyLabel ?? translate("Nothing here.")} />;
  return (
    <ul className="border-t border-line">
      {rows.map((row) => (
        <FeedItem key={String(row.id)} {...props} row={row} />
      ))}
    </ul>
  );
}

type FeedItemProps<Row extends FeedRow> = Omit<FeedListProps<Row>, "rows" | "loading" | "emptyLabel"> & { row: Row };

function FeedItem<Row extends FeedRow>({ row, selectedId, onSelect, currencyCode, renderActions }: FeedItemProps<Row>) {
  const translate = useTranslate();
  const isOut = row.direction === "out";
  const isSelected = selectedId !== undefined && selectedId !== null && String(selectedId) === String(row.id);
  const DirectionIcon = isOut ? MoneyOutIcon : MoneyInIcon;
  const facts = [row.date, row.meta].filter(Boolean);
  return (
    <li className={classNames("group relative border-b border-line", isSelected ? "bg-accent-soft" : "hover:bg-hover")}>
      {isSelected && <span className="absolute inset-y-0 start-0 w-0.5 bg-accent" />}
      {/* It lies over the whole row, so that the row's own actions stay apart from it. */}
      {onSelect && (
        <button
          type="button"
          aria-pressed={isSelected}
          aria-label={row.title}
          onClick={() => onSelect(row)}
          className="absolute inset-0 focus-visible:-outline-offset-2"
        />
      )}
      <div className="pointer-events-none relative flex items-center gap-3 px-3 py-2">
        <DirectionIcon
          className="text-ink-3"
          role="img"
          aria-label={isOut ? translate("Money out") : translate("Money in")}
        />
        <div className="min-w-0 flex-1">
          <p className="truncate font-medium">{row.title}</p>
          <p className="flex flex-wrap items-center gap-x-1.5 text-label text-ink-3 tabular-nums">
            {facts.join(" · ")}
            {row.verdict && <StatusBadge tone={row.verdictTone}>{row.verdict}</StatusBadge>}
          </p>
        </div>
        <Money
          value={isOut ? -Math.abs(row.amount) : Math.abs(row.amount)}
          currency={row.currencyCode ?? currencyCode}
          colorPositive
          className="font-medium"
        />
      </div>
      {renderActions && (
        <div className="relative flex gap-2 px-3 pb-2 not-group-hover:not-group-focus-within:sr-only">
          {renderActions(row)}
        </div>
      )}
    </li>
  );
}
