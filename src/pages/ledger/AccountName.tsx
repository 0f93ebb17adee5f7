// An account as the ledger names it: the code steps back behind the name.
type AccountNameProps = { account: { code: string; name: string } | null | undefined };

export function AccountName({ account }: AccountNameProps) {
  if (!account) return "—";
  return (
    <>
      <span className="me-2 text-ink-3 tabular-nums">{account.code}</span>
      {account.name}
    </>
  );
}
