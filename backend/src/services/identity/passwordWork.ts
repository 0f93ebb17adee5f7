// The threads on which passwords, PINs and the like are hashed and compared. They start at the first sign-in.
import { field, internal } from "../../errors.js";
import { BoundedWorkerPool } from "../frame/boundedWorkerPool.js";
import { workerScript } from "../frame/workerThread.js";
import { PASSWORD_COST } from "./bcryptPassword.js";

type WorkOptions = { signal?: AbortSignal };

let pool: BoundedWorkerPool | null = null;

/** Callers refuse a password of more than 72 bytes beforehand, with a text that says so. */
export async function hash(
  password: string,
  rounds: number = PASSWORD_COST,
  options: WorkOptions = {},
): Promise<string> {
  if (rounds !== PASSWORD_COST) throw internal("Password work factor must remain 12");
  return String(await workers().run("hash", { password }, options));
}

export async function compare(password: string, encodedHash: string, options: WorkOptions = {}): Promise<boolean> {
  return (await workers().run("compare", { password, hash: encodedHash }, options)) === true;
}

export async function closePasswordWorkers(): Promise<void> {
  const closing = pool;
  pool = null;
  await closing?.close();
}

/** The workers could not do their work: that says nothing about the password, and counts as no failed attempt. */
export function isPasswordWorkFailure(error: unknown): boolean {
  const code = String(field(error, "code") ?? "");
  return code.startsWith("BACKGROUND_") || code === "PASSWORD_WORK_FAILED";
}

function workers(): BoundedWorkerPool {
  pool ??= new BoundedWorkerPool({ filename: workerScript("password.worker"), tasks: ["hash", "compare"] });
  return pool;
}
