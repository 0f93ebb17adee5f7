// An account as the ledger names it: the code steps back behind the name.
type AccountNameProps = { account: { code: string; name: string } | null | undefined };

export function AccountName({ account }: AccountNameProps) {
  if (!account) return "—";
  return (
    <>
      {/* A block of its own, or a Latin name would draw the code to its other side in Dari. */}
      <span className="me-2 inline-block text-ink-3 tabular-nums">{account.code}</span>
      {account.name}
    </>
  );
}
