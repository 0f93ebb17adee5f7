// The kinds of business that the program adapts to: navigation, words and registers follow the choice.
import { textsToTranslate } from "../../i18n/useTranslate.js";

const labels = textsToTranslate({
  general: "General business",
  service: "Service business",
  hospital: "Hospital",
  clinic: "Clinic",
  university: "University",
  school: "School",
  supermarket: "Supermarket",
  solar_company: "Solar company",
  parts_shop: "Parts shop",
  bank: "Bank",
});

export const businessTypes = Object.entries(labels).map(([value, label]) => ({ value, label }));

export function businessTypeLabel(value: string): string {
  return businessTypes.find((type) => type.value === value)?.label ?? value;
}
