// The checksum that a backup carries of its own content: a file that was damaged or changed is refused before it is restored.
import { stableStringify } from "../../../../lib/canonicalJson.js";
import { isRecord } from "../../../../lib/isRecord.js";
import { sha256Hex } from "../../security/digest.js";

export type SnapshotVerification = {
  ok: boolean;
  computedChecksum: string;
  embeddedChecksum: string | null;
  /** Null when the backup carries none. */
  matchesEmbedded: boolean | null;
  reason: string | null;
};

/** Taken of what stands in the file, so that live dates and amounts give the same as those read back. */
export function computeSnapshotChecksum(snapshot: unknown): string {
  if (!isRecord(snapshot)) throw new Error("Cannot checksum a non-object snapshot");
  const { checksum: _checksum, checksumAlgo: _checksumAlgo, ...content } = snapshot;
  return sha256Hex(stableStringify(content));
}

export function withEmbeddedChecksum<Snapshot extends object>(
  snapshot: Snapshot,
): Snapshot & { checksum: string; checksumAlgo: "sha256" } {
  return { ...snapshot, checksum: computeSnapshotChecksum(snapshot), checksumAlgo: "sha256" };
}

export function verifySnapshotChecksum(snapshot: unknown): SnapshotVerification {
  const computedChecksum = computeSnapshotChecksum(snapshot);
  const embedded = isRecord(snapshot) ? snapshot.checksum : null;
  if (typeof embedded !== "string") {
    const reason = "No embedded checksum (older backup); computed a fresh integrity hash.";
    return { ok: true, computedChecksum, embeddedChecksum: null, matchesEmbedded: null, reason };
  }
  const matchesEmbedded = embedded === computedChecksum;
  const reason = matchesEmbedded
    ? null
    : "Checksum mismatch — the backup is corrupted or has been modified since it was created.";
  return { ok: matchesEmbedded, computedChecksum, embeddedChecksum: embedded, matchesEmbedded, reason };
}
