// The parts that accounts play in automatic postings, and the account that plays each while nobody has chosen another.
import type { AccountType } from "../../constants/accountTypes.js";

export type RoleAccount = { code: string; name: string; type: AccountType };

export const glRoles = {
  cash: { code: "1000", name: "Cash", type: "asset" },
  cashUsd: { code: "1001", name: "Cash — USD", type: "asset" },
  cashAfn: { code: "1002", name: "Cash — AFN", type: "asset" },
  bank: { code: "1010", name: "Bank", type: "asset" },
  accountsReceivable: { code: "1100", name: "Accounts Receivable", type: "asset" },
  accountsPayable: { code: "2000", name: "Accounts Payable", type: "liability" },
  inventory: { code: "1200", name: "Inventory", type: "asset" },
  /** Stock delivered to customers before it is invoiced. */
  deliveredInventory: { code: "1230", name: "Delivered Inventory Clearing", type: "asset" },
  goodsReceivedNotInvoiced: { code: "2020", name: "Goods Received Not Invoiced", type: "liability" },
  sales: { code: "4000", name: "Sales", type: "revenue" },
  cogs: { code: "5000", name: "Cost of Goods Sold", type: "cogs" },
  operatingExpense: { code: "6100", name: "Operating Expenses", type: "expense" },
  vatPayable: { code: "2100", name: "VAT Payable", type: "liability" },
  vatRecoverable: { code: "1150", name: "VAT Recoverable", type: "asset" },
  retainedEarnings: { code: "3100", name: "Retained Earnings", type: "equity" },
  ownerEquity: { code: "3000", name: "Owner Equity", type: "equity" },
  fxGainLoss: { code: "7200", name: "FX Gain/Loss", type: "otherExpense" },
  /** Takes both legs of a currency exchange in the safe. It nets to zero in the base currency: a balance means a broken exchange. */
  safeExchangeClearing: { code: "1005", name: "Safe Exchange Clearing", type: "asset" },
  incomeSummary: { code: "3900", name: "Income Summary", type: "equity" },
  fixedAssets: { code: "1210", name: "Fixed Assets", type: "asset" },
  assetAcquisitionClearing: { code: "2220", name: "Asset Acquisition Clearing", type: "liability" },
  /** An asset account with a credit balance. */
  accumulatedDepreciation: { code: "1215", name: "Accumulated Depreciation", type: "asset" },
  depreciationExpense: { code: "6200", name: "Depreciation Expense", type: "expense" },
  assetDisposalGainLoss: { code: "7100", name: "Gain/Loss on Asset Disposal", type: "otherIncome" },
  rouAsset: { code: "1220", name: "Right-of-Use Assets", type: "asset" },
  leaseLiability: { code: "2230", name: "Lease Liability", type: "liability" },
  leaseInterestExpense: { code: "6210", name: "Lease Interest Expense", type: "expense" },
  leaseAmortizationExpense: { code: "6220", name: "Lease ROU Amortization", type: "expense" },
  leaseTerminationGainLoss: { code: "7110", name: "Gain/Loss on Lease Termination", type: "otherIncome" },
  /** Revenue recognized ahead of billing. */
  contractAsset: { code: "1160", name: "Contract Asset (Unbilled Revenue)", type: "asset" },
  payrollExpense: { code: "6300", name: "Payroll Expense", type: "expense" },
  payrollPayable: { code: "2200", name: "Payroll Payable", type: "liability" },
  payrollTaxPayable: { code: "2210", name: "Payroll Tax Payable", type: "liability" },
  /** What employees are owed for their expense reports, apart from supplier payables. */
  expenseReimbursementPayable: { code: "2240", name: "Employee Reimbursements Payable", type: "liability" },
  bankFees: { code: "6160", name: "Bank Fees Expense", type: "expense" },
  cashOverShort: { code: "6170", name: "Cash Over/Short", type: "expense" },
} as const satisfies Record<string, RoleAccount>;

export type GlRole = keyof typeof glRoles;

export const GL_ROLES = Object.keys(glRoles) as GlRole[];
