// Finds the native calculation program, and proves that it is the one built from the rules of this very server.
import { accessSync, constants, existsSync, readFileSync } from "node:fs";
import { dirname, isAbsolute, join } from "node:path";
import { fileURLToPath } from "node:url";
import { field } from "../../errors.js";
import { sha256Hex } from "../../security/digest.js";

export type NativeManifest = { productionTasks: readonly string[] };

const ruleModules = [
  "aging-settlement",
  "bank-import",
  "bank-matching",
  "budget-variance",
  "calculation-previews",
  "import-mappings",
  "money-policy",
  "report-preparation",
  "schedule-rules",
  "cash-forecast",
  "native-worker",
] as const;

const rulesFolder = fileURLToPath(new URL("../../kelo", import.meta.url));

/** Null where there is none that fits: the calculations then run on worker threads. */
export function resolveNativeExecutable(
  environment: NodeJS.ProcessEnv = process.env,
  candidates: readonly string[] = usualPlaces(),
): string | null {
  if (environment.KELO_NATIVE_DISABLE === "1") return null;
  if (environment.KELO_NATIVE_EXECUTABLE) return environment.KELO_NATIVE_EXECUTABLE;
  return candidates.find(fits) ?? null;
}

export function validateNativeArtifact(executable: string): NativeManifest {
  if (!isAbsolute(executable)) throw new Error("KELO_NATIVE_EXECUTABLE must be an absolute path");
  const manifest = JSON.parse(readFileSync(join(dirname(executable), "manifest.json"), "utf8"));
  const { platform, arch, binarySha256, compiler, productionTasks, sources } = manifest;
  const matches =
    platform === process.platform &&
    arch === process.arch &&
    binarySha256 === sha256(executable) &&
    String(compiler).startsWith("Kelo native 2.") &&
    Array.isArray(productionTasks) &&
    productionTasks.includes("report-groups");
  if (!matches) throw new Error("Native Kelo artifact does not match this platform or its build manifest");
  for (const module of ruleModules) {
    if (sha256(ruleSource(module)) !== field(sources, `${module}.kelo`)) {
      throw new Error("Native Kelo sources changed; rebuild the native worker");
    }
  }
  return manifest;
}

/** The build lays each rule's text beside the compiled rule; run from the sources, that text is the rule itself. */
function ruleSource(module: string): string {
  const built = join(rulesFolder, `${module}.kelo`);
  return existsSync(built) ? built : join(rulesFolder, `${module}.ts`);
}

function usualPlaces(): string[] {
  const resources = field(process, "resourcesPath");
  const packaged =
    typeof resources === "string"
      ? [join(resources, "kelo-native", `${process.platform}-${process.arch}`, "rorovi-worker")]
      : [];
  return [...packaged, join(rulesFolder, "native/generated/rorovi-worker")];
}

function fits(candidate: string): boolean {
  // Inside the desktop application's packed archive a file can be read, but not run.
  if (/\.asar[\\/]/.test(candidate)) return false;
  try {
    accessSync(candidate, constants.X_OK);
    return validateNativeArtifact(candidate).productionTasks.includes("schedule-production");
  } catch {
    return false;
  }
}

const sha256 = (path: string): string => sha256Hex(readFileSync(path));
