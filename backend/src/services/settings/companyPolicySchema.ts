// The policies that a company sets for itself: which settings there are, and what holds while nothing is chosen.
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { installationRoot } from "../../../../lib/installationRoot.js";

export type PolicyField = {
  key: string;
  label: string;
  description?: string;
  type: "boolean" | "number" | "select" | "text" | "textarea" | "email" | "url" | "timezone" | "secret";
  default: boolean | number | string;
  min?: number;
  max?: number;
  options?: { value: string; label: string }[];
  maxLength?: number;
  required?: boolean;
};

export type PolicySection = { title: string; description: string; icon: string; fields: PolicyField[] };

export const schema: { version: number; sections: Record<string, PolicySection> } = JSON.parse(
  readFileSync(join(installationRoot, "backend/src/config/companyPolicySettings.json"), "utf8"),
);
