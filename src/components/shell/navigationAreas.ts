// The areas of the navigation, in their order. An area shows as soon as one of its pages does.
import {
  BankingIcon,
  ContactsIcon,
  type Icon,
  IndustryIcon,
  InventoryIcon,
  LedgerIcon,
  PeopleIcon,
  PurchasesIcon,
  ReportsIcon,
  SalesIcon,
  TasksIcon,
} from "../../design-system/icons.js";
import { textToTranslate } from "../../i18n/useTranslate.js";

export const navigationAreas = [
  { id: "sales", title: textToTranslate("Sales"), icon: SalesIcon },
  { id: "purchases", title: textToTranslate("Purchases"), icon: PurchasesIcon },
  { id: "inventory", title: textToTranslate("Inventory"), icon: InventoryIcon },
  { id: "banking", title: textToTranslate("Banking"), icon: BankingIcon },
  { id: "ledger", title: textToTranslate("Ledger"), icon: LedgerIcon },
  { id: "payroll", title: textToTranslate("Payroll"), icon: PeopleIcon },
  { id: "contacts", title: textToTranslate("Contacts"), icon: ContactsIcon },
  { id: "work", title: textToTranslate("Teamwork"), icon: TasksIcon },
  { id: "industry", title: textToTranslate("Operations"), icon: IndustryIcon },
  { id: "reports-workspace", title: textToTranslate("Reports"), icon: ReportsIcon },
] as const satisfies readonly { id: string; title: string; icon: Icon }[];

/** "settings" stands at the foot of the sidebar, "home" at its top; neither opens. */
export type NavigationAreaId = (typeof navigationAreas)[number]["id"] | "home" | "settings";
