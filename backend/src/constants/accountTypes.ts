// The kinds of account that the chart knows. They decide on which statement, and with which sign, an account appears.

export const accountTypes = [
  "asset",
  "liability",
  "equity",
  "revenue",
  "cogs",
  "expense",
  "otherIncome",
  "otherExpense",
] as const;

export type AccountType = (typeof accountTypes)[number];
