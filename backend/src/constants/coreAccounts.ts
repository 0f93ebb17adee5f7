// The accounts that every new company begins with. Automatic postings find some of them by these very names.
import type { AccountType } from "./accountTypes.js";

/**
 * Lists accounts as plain data, with a code, a name and one of the kinds in AccountType, so that a
 * misspelt kind does not compile. The entries of the second list belong under 6100, but a
 * CoreAccount has no field for a parent: whoever creates the accounts has to set that link.
 */
export type CoreAccount = { code: string; name: string; type: AccountType };

/**
 * The first digit of a code goes with the type: 1 asset, 2 liability, 3 equity, 4 revenue, 5 cogs,
 * 6 expense, 7 otherIncome. Two entries need care: 1215 is typed as an asset although depreciation
 * reduces asset value, and 7100 takes losses as well as gains under otherIncome.
 */
export const coreAccounts: CoreAccount[] = [
  { code: "1000", name: "Cash", type: "asset" },
  { code: "1001", name: "Cash — USD", type: "asset" },
  { code: "1002", name: "Cash — AFN", type: "asset" },
  { code: "1010", name: "Bank", type: "asset" },
  { code: "1100", name: "Accounts Receivable", type: "asset" },
  { code: "1150", name: "VAT Recoverable", type: "asset" },
  { code: "1200", name: "Inventory", type: "asset" },
  { code: "1210", name: "Fixed Assets", type: "asset" },
  { code: "1215", name: "Accumulated Depreciation", type: "asset" },
  { code: "1230", name: "Delivered Inventory Clearing", type: "asset" },
  { code: "2000", name: "Accounts Payable", type: "liability" },
  { code: "2020", name: "Goods Received Not Invoiced", type: "liability" },
  { code: "2100", name: "VAT Payable", type: "liability" },
  { code: "2200", name: "Payroll Payable", type: "liability" },
  { code: "2210", name: "Payroll Tax Payable", type: "liability" },
  { code: "2220", name: "Asset Acquisition Clearing", type: "liability" },
  { code: "3000", name: "Owner Equity", type: "equity" },
  { code: "3100", name: "Retained Earnings", type: "equity" },
  { code: "4000", name: "Sales", type: "revenue" },
  { code: "5000", name: "Cost of Goods Sold", type: "cogs" },
  { code: "6100", name: "Operating Expenses", type: "expense" },
  { code: "6200", name: "Depreciation Expense", type: "expense" },
  { code: "6300", name: "Payroll Expense", type: "expense" },
  { code: "7100", name: "Gain/Loss on Asset Disposal", type: "otherIncome" },
];

/** These stand below "Operating Expenses". */
export const operatingExpenseAccounts: CoreAccount[] = [
  { code: "6110", name: "Rent Expense", type: "expense" },
  { code: "6120", name: "Utilities Expense", type: "expense" },
  { code: "6130", name: "Food Expense", type: "expense" },
  { code: "6140", name: "Transportation Expense", type: "expense" },
  { code: "6150", name: "Office Supplies Expense", type: "expense" },
];
