// One grep-friendly shape for every log line of the API server and the desktop program: time | level | scope | message {details}.
import { isRecord } from "./isRecord.js";

export type LogDetails = unknown;
export type LogWriter = (message: unknown, details?: LogDetails) => string;

export type Logger = {
  info: LogWriter;
  warn: LogWriter;
  error: LogWriter;
  debug: LogWriter;
  /** The formatted line alone, unfiltered and unwritten, for files that are appended to elsewhere. */
  line: (level: string, message: unknown, details?: LogDetails) => string;
};

export type LogContext = Record<string, unknown> | (() => Record<string, unknown> | undefined);

const levelRanks: Record<string, number> = { error: 0, warn: 1, warning: 1, info: 2, debug: 3 };
const silentLevels = new Set(["silent", "none", "off"]);
const scopeWidth = 14;
const stackLinesShown = 5;

export function createLogger(scope: string): Logger {
  const name = normalizeScope(scope);
  const write =
    (level: string): LogWriter =>
    (message, details) => {
      if (!shouldEmit(level)) return "";
      const line = formatStructuredLine(name, level, message, details);
      const stream = level === "error" || level === "warn" ? process.stderr : process.stdout;
      stream.write(`${line}\n`);
      return line;
    };
  return {
    info: write("info"),
    warn: write("warn"),
    error: write("error"),
    debug: write("debug"),
    line: (level, message, details) => formatStructuredLine(name, level, message, details),
  };
}

/** A logger whose every line also carries the context, resolved anew for each line; a call's own details win. */
export function withContext(logger: Logger, context: LogContext): Logger {
  const merge = (details: LogDetails) => {
    const resolved = typeof context === "function" ? context() : context;
    if (!isRecord(resolved) || Object.keys(resolved).length === 0) return details;
    return isRecord(details) ? { ...resolved, ...details } : resolved;
  };
  return {
    info: (message, details) => logger.info(message, merge(details)),
    warn: (message, details) => logger.warn(message, merge(details)),
    error: (message, details) => logger.error(message, merge(details)),
    debug: (message, details) => logger.debug(message, merge(details)),
    line: (level, message, details) => logger.line(level, message, merge(details)),
  };
}

export function formatStructuredLine(scope: string, level: string, message: unknown, details?: LogDetails): string {
  const name = normalizeScope(scope);
  const scopeColumn = name.length >= scopeWidth ? `${name.slice(0, scopeWidth - 1)}…` : name.padEnd(scopeWidth);
  const text = String(message ?? "")
    .replace(/\r?\n/g, " ")
    .trim();
  const levelColumn = level.toUpperCase().slice(0, 5).padEnd(5);
  return `${new Date().toISOString()} | ${levelColumn} | ${scopeColumn} | ${text}${detailsText(details)}`;
}

/** What a log line keeps of an error: whole stacks would drown the lines around them. */
export function errorBits(error: unknown): { name: string; message: string; stackHead: string } | undefined {
  if (!(error instanceof Error)) return undefined;
  const stackHead = (error.stack ?? "")
    .split("\n")
    .slice(0, stackLinesShown)
    .map((line) => line.trim())
    .join(" ← ");
  return { name: error.name, message: error.message, stackHead };
}

/** Read from the environment at every call, so that a changed level takes effect at once. */
export function shouldEmit(level: string): boolean {
  const configured = (process.env.LOG_LEVEL ?? "").trim().toLowerCase();
  if (silentLevels.has(configured)) return false;
  const rank = levelRanks[level];
  return rank === undefined || rank <= (levelRanks[configured] ?? 2);
}

function normalizeScope(scope: string): string {
  const name = String(scope ?? "app")
    .trim()
    .toLowerCase()
    .replace(/\s+/g, "-")
    .replace(/[^a-z0-9._-]/g, "");
  return name || "app";
}

function detailsText(details: LogDetails): string {
  if (details === undefined || details === null) return "";
  if (typeof details !== "object") return ` ${String(details)}`;
  const shown = Array.isArray(details) ? details : reduceErrors({ ...details });
  if (Object.keys(shown).length === 0) return "";
  try {
    return ` ${JSON.stringify(shown)}`;
  } catch {
    return ' {"_error":"details_not_serializable"}';
  }
}

function reduceErrors(details: Record<string, unknown>): Record<string, unknown> {
  if (details.err instanceof Error) {
    details.error = errorBits(details.err);
    delete details.err;
  }
  if (details.error instanceof Error) details.error = errorBits(details.error);
  return details;
}
