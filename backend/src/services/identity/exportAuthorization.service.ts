// Downloads that carry a company's most sensitive data in bulk need a token of their own: for one path, one session, once.
import { isRecord } from "../../../../lib/isRecord.js";
import { badRequest } from "../../errors.js";
import {
  createUserSecurityToken,
  getActiveUserSecurityToken,
  markUserSecurityTokenConsumed,
} from "./securityToken.service.js";

const tokenKind = "sensitive_export";

// A number with something around it may still be read as that number.
const protectedPaths = [
  /^\/admin\/(audit-export|gdpr\/export|export\/chart-of-accounts)$/,
  /^\/payment-runs\/[^/]*\d[^/]*\/export\/(ach|positive-pay)$/,
  /^\/compliance\/(audit-export\/journal-population|xbrl\/export)$/,
  /^\/compliance\/control-cycles\/[^/]*\d[^/]*\/evidence-pack$/,
  /^\/reports\/[^/]+\/export$/,
];

/** The path as the router reads it: it takes one more slash at the end, and numbers written in percent signs. */
function exportPathOf(path: string): string {
  const segments = path.replace(/(?<=.)\/$/, "").split("/");
  return segments.map((segment) => decoded(segment).replaceAll("/", "%2F")).join("/");
}

export function isSensitiveExportPath(path: string): boolean {
  return protectedPaths.some((pattern) => pattern.test(exportPathOf(path)));
}

export async function authorizeExport(given: {
  userId: number;
  sessionId: string | undefined;
  targetPath: unknown;
}): Promise<{ token: string; expiresAt: Date }> {
  const { userId, sessionId, targetPath } = given;
  if (!sessionId || typeof targetPath !== "string" || !isSensitiveExportPath(targetPath)) {
    const text = "Choose a supported export from the signed-in workspace.";
    throw badRequest(text, { code: "EXPORT_TARGET_INVALID" });
  }
  const { token, row } = await createUserSecurityToken({
    userId,
    kind: tokenKind,
    expiresInSeconds: 300,
    metadata: { sessionId, targetPath: exportPathOf(targetPath) },
    // Several downloads may be prepared side by side.
    revokeExisting: false,
  });
  return { token, expiresAt: row.expiresAt };
}

export async function consumeExportAuthorization(given: {
  token: string | undefined;
  userId: number;
  sessionId: string | undefined;
  targetPath: string;
}): Promise<boolean> {
  const { token, userId, sessionId, targetPath } = given;
  if (!token || token.length > 512 || !sessionId) return false;
  const row = await getActiveUserSecurityToken(token, tokenKind);
  if (row?.userId !== userId || !row.user.isActive || !isRecord(row.metadata)) return false;
  if (row.metadata.sessionId !== sessionId || row.metadata.targetPath !== exportPathOf(targetPath)) return false;
  return markUserSecurityTokenConsumed(row.id);
}

function decoded(segment: string): string {
  try {
    return decodeURIComponent(segment);
  } catch {
    return segment;
  }
}
