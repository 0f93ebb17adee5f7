// The files beside the audit trail: the journal that takes events while the database cannot, and the file of earlier versions.
import { createReadStream } from "node:fs";
import { type FileHandle, open, stat } from "node:fs/promises";
import { field, internal } from "../../errors.js";
import { readJson, withFileLock } from "../../security/atomicJsonStore.js";
import type { AuditEvent, ChainedEvent, UnchainedEvent } from "./auditEvent.js";

const lineFeed = 0x0a;
const backlogLimit = 100;
const newestShown = 5000;
const blockBytes = 65_536;

type Batch = { lines: string[]; written: Promise<void> };

const openBatches = new Map<string, Batch>();

export function journalPathOf(legacyPath: string): string {
  return `${legacyPath}.pending.jsonl`;
}

/** Newest first, as earlier versions wrote them. */
export async function readLegacyEvents(legacyPath: string): Promise<ChainedEvent[]> {
  const { events } = await readJson<{ events?: unknown }>(legacyPath, () => ({ events: [] }));
  if (!Array.isArray(events)) throw internal("Legacy audit store is invalid");
  return events;
}

/** Events that fail together are written together, under one lock: a burst during an outage must not time out on it. */
export function appendToJournal(journalPath: string, event: UnchainedEvent): Promise<void> {
  const line = `${JSON.stringify(event)}\n`;
  const open = openBatches.get(journalPath);
  if (open) {
    open.lines.push(line);
    return open.written;
  }
  const lines = [line];
  const close = () => {
    if (openBatches.get(journalPath)?.lines === lines) openBatches.delete(journalPath);
  };
  const written = withFileLock(journalPath, (assertOwned) => {
    close();
    return writeLines(journalPath, lines, assertOwned);
  }).finally(close);
  openBatches.set(journalPath, { lines, written });
  return written;
}

/** The events from a position on that have no place in the chain yet, and the position behind them. */
export async function readPending(
  journalPath: string,
  from: number,
): Promise<{ events: UnchainedEvent[]; position: number }> {
  const size = await sizeOf(journalPath);
  // A journal shorter than what was read of it has been replaced.
  let position = from > size ? 0 : from;
  const events: UnchainedEvent[] = [];
  for await (const line of completeLines(journalPath, position, size)) {
    events.push(JSON.parse(line.text));
    position = line.end;
    if (events.length === backlogLimit) break;
  }
  return { events, position };
}

/** The newest events of the journal, newest first, whether they have reached the chain or not. */
export async function readJournal(journalPath: string): Promise<AuditEvent[]> {
  const events: AuditEvent[] = [];
  for await (const { text } of completeLines(journalPath, 0, await sizeOf(journalPath))) {
    try {
      events.push({ ...JSON.parse(text), previousHash: null, hash: null, pending: true });
    } catch {
      continue;
    }
    if (events.length > newestShown) events.shift();
  }
  return events.reverse();
}

async function writeLines(journalPath: string, lines: string[], assertOwned: () => void): Promise<void> {
  const file = await open(journalPath, "a+", 0o600);
  try {
    await removeTornLine(file, assertOwned);
    assertOwned();
    await file.appendFile(lines.join(""));
    await file.sync();
  } finally {
    await file.close();
  }
}

/** An interrupted write left a line without its end; the next event would otherwise become part of it. */
async function removeTornLine(file: FileHandle, assertOwned: () => void): Promise<void> {
  const { size } = await file.stat();
  let end = size;
  while (end > 0) {
    const start = Math.max(0, end - blockBytes);
    const block = Buffer.alloc(end - start);
    await file.read(block, 0, block.length, start);
    const last = block.lastIndexOf(lineFeed);
    end = last < 0 ? start : start + last + 1;
    if (last >= 0) break;
  }
  if (end === size) return;
  assertOwned();
  await file.truncate(end);
}

/** Split at line feeds alone: other separators of lines may stand inside a JSON text. */
async function* completeLines(path: string, from: number, size: number): AsyncGenerator<{ text: string; end: number }> {
  if (from >= size) return;
  let rest = Buffer.alloc(0);
  let position = from;
  for await (const chunk of createReadStream(path, { start: from, end: size - 1 })) {
    rest = Buffer.concat([rest, chunk]);
    for (let at = rest.indexOf(lineFeed); at >= 0; at = rest.indexOf(lineFeed)) {
      position += at + 1;
      yield { text: rest.toString("utf8", 0, at), end: position };
      rest = rest.subarray(at + 1);
    }
  }
}

async function sizeOf(path: string): Promise<number> {
  try {
    return (await stat(path)).size;
  } catch (error) {
    if (field(error, "code") === "ENOENT") return 0;
    throw error;
  }
}
