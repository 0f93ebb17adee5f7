// The few places that stand at the foot of a phone, by what the business does most.
import {
  BankingIcon,
  HomeIcon,
  type Icon,
  InventoryIcon,
  PeopleIcon,
  PurchasesIcon,
  ReportsIcon,
  SalesIcon,
  TasksIcon,
} from "../../design-system/icons.js";
import { textToTranslate } from "../../i18n/useTranslate.js";
import type { NavigationEntry } from "./navigation.js";

export type RailItem = {
  path: string;
  label: string;
  icon: Icon;
  /** It is the current one under these. */
  prefixes: readonly string[];
};

const mostItems = 4;

/** In the order of their use. Those that this person or business has no page for are passed over. */
const candidates: readonly RailItem[] = [
  { path: "/", label: textToTranslate("Home"), icon: HomeIcon, prefixes: ["/"] },
  {
    path: "/university/students",
    label: textToTranslate("Students"),
    icon: PeopleIcon,
    prefixes: ["/university"],
  },
  { path: "/supermarket", label: textToTranslate("Operations"), icon: TasksIcon, prefixes: ["/supermarket"] },
  { path: "/parts-shop", label: textToTranslate("Operations"), icon: TasksIcon, prefixes: ["/parts-shop"] },
  {
    path: "/ar/invoices",
    label: textToTranslate("Sales"),
    icon: SalesIcon,
    prefixes: ["/ar", "/sales", "/customers"],
  },
  {
    path: "/ap/bills",
    label: textToTranslate("Purchases"),
    icon: PurchasesIcon,
    prefixes: ["/ap", "/purchases", "/vendors"],
  },
  { path: "/bank/safe-report", label: textToTranslate("Cash"), icon: BankingIcon, prefixes: ["/bank"] },
  { path: "/inventory", label: textToTranslate("Stock"), icon: InventoryIcon, prefixes: ["/inventory"] },
  { path: "/reports/report-center", label: textToTranslate("Reports"), icon: ReportsIcon, prefixes: ["/reports"] },
];

export function adaptiveNavigationItems(entries: readonly NavigationEntry[]): RailItem[] {
  const known = candidates.filter(({ path }) => entries.some((entry) => entry.path === path));
  const others = entries
    .filter(({ path }) => !known.some((item) => item.path === path))
    .map(({ path, label, navigation: { icon } }) => ({ path, label, icon, prefixes: [path] }));
  return [...known, ...others].slice(0, mostItems);
}
