// An account as the ledger names it: the code steps back behind the name.

type NamedAccount = { code: string; name: string };

/** No component but its words, which tables also measure, print and write into files. */
export function accountName(account: NamedAccount | null | undefined) {
  if (!account) return "—";
  return (
    <>
      {/* A block of its own, or a Latin name would draw the code to its other side in Dari. */}
      <span className="me-2 inline-block text-ink-3 tabular-nums">{account.code}</span>
      {account.name}
    </>
  );
}
