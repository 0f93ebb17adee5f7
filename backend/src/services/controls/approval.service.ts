// Sensitive actions that need two people: one says what shall be done, another approves it, and then it can be done once.
import { randomUUID } from "node:crypto";
import { Prisma } from "../../../../generated/prisma/client.js";
import { hourMilliseconds } from "../../../../lib/durations.js";
import { database } from "../../database.js";
import { badRequest, conflict, notFound } from "../../errors.js";
import { limitOf } from "../../pagination.js";
import { textOf } from "../../requestInput.js";
import { matches, payloadHash } from "../../security/approvalPayload.js";
import { protectJson } from "../frame/piiStorage.js";

/** Kept as texts. Whoever carries the action out gives the same again. */
type Subject = { actionKey: unknown; targetType: unknown; targetId?: unknown; payload?: unknown };

type ApprovalRow = {
  id: string;
  organization_id: number;
  action_key: string;
  target_type: string;
  target_id: string | null;
  payload_json: string;
  payload_hash: string;
  payload_hash_version: number;
  reason: string;
  requested_by: number;
  approved_by: number | null;
  status: string;
  requested_at: Date;
  approved_at: Date | null;
  consumed_at: Date | null;
  expires_at: Date;
};

const validMilliseconds = 48 * hourMilliseconds;

export async function createApproval(given: Subject & { reason: unknown; requestedByUserId: unknown }) {
  const reason = textOf(given.reason).trim();
  if (reason.length < 8) throw badRequest("Approval reason is required (minimum 8 characters)");
  const requestedBy = userIdOf(given.requestedByUserId, "requester");
  const organizationId = await organizationOf(requestedBy);

  const now = new Date();
  const expiresAt = new Date(now.getTime() + validMilliseconds);
  const id = `${now.getTime()}-${randomUUID()}`;
  const payload = given.payload ?? {};
  const hash = payloadHash(payload, { version: 2, id, organizationId });
  await database.$executeRaw`
    INSERT INTO control_approval (id, organization_id, action_key, target_type, target_id, payload_json, payload_hash,
                                  payload_hash_version, reason, requested_by, status, requested_at, expires_at)
    VALUES (${id}, ${organizationId}, ${keyText(given.actionKey)}, ${keyText(given.targetType)},
            ${given.targetId === null || given.targetId === undefined ? null : keyText(given.targetId)},
            ${JSON.stringify(protectJson(payload))}, ${hash}, 2, ${reason}, ${requestedBy}, 'pending', ${now}, ${expiresAt})`;
  return { id, status: "pending", expiresAt: expiresAt.toISOString() };
}

export async function listApprovals(given: { status?: string; limit?: number; actorUserId: unknown }) {
  const { status = "pending" } = given;
  const limit = limitOf(given.limit, 100, 500);
  const organizationId = await organizationOf(userIdOf(given.actorUserId, "user"));
  const ofStatus = status === "all" ? Prisma.sql`TRUE` : Prisma.sql`status = ${status}`;
  const rows = await database.$queryRaw<ApprovalRow[]>`
    SELECT * FROM control_approval WHERE organization_id = ${organizationId} AND ${ofStatus}
    ORDER BY requested_at DESC, id DESC LIMIT ${limit}`;
  return rows.map((row) => ({
    id: row.id,
    actionKey: row.action_key,
    targetType: row.target_type,
    targetId: row.target_id,
    payload: protectJson(JSON.parse(row.payload_json), true),
    reason: row.reason,
    requestedByUserId: row.requested_by,
    approvedByUserId: row.approved_by,
    status: row.status,
    requestedAt: row.requested_at,
    approvedAt: row.approved_at,
    consumedAt: row.consumed_at,
    expiresAt: row.expires_at,
  }));
}

export async function approveApproval(given: { id: unknown; approvedByUserId: unknown }) {
  const approver = userIdOf(given.approvedByUserId, "approver");
  const row = await findApproval(given.id, approver, "approval id");
  if (row.status !== "pending") throw conflict("Approval request is not pending");
  requireUnexpired(row);
  if (row.requested_by === approver) throw badRequest("Approver must be different from requester");

  const now = new Date();
  // Every condition once more: two people may approve at the same moment.
  const changed = await database.$executeRaw`
    UPDATE control_approval SET status = 'approved', approved_by = ${approver}, approved_at = ${now}
    WHERE id = ${row.id} AND organization_id = ${row.organization_id} AND status = 'pending' AND expires_at >= ${now}
      AND requested_by <> ${approver}`;
  if (changed !== 1) throw conflict("Approval request changed; reload before approving");
  return { id: row.id, status: "approved" };
}

/** Before the action itself: the same action, target and payload that were approved, by anyone but who asked for it. */
export async function consumeApprovedRequest(given: Subject & { approvalId: unknown; executorUserId: unknown }) {
  const executor = userIdOf(given.executorUserId, "executor");
  const row = await findApproval(given.approvalId, executor, "approvalId");
  if (row.status !== "approved") throw conflict("Approval request is not approved");
  requireUnexpired(row);
  if (row.requested_by === executor) throw badRequest("Executor must be different from requester");
  if (row.action_key !== String(given.actionKey)) throw badRequest("Approval action mismatch");
  if (row.target_type !== String(given.targetType)) throw badRequest("Approval target type mismatch");
  if ((row.target_id ?? "") !== String(given.targetId ?? "")) throw badRequest("Approval target id mismatch");
  const version = row.payload_hash_version || 1;
  const hash = payloadHash(given.payload, { version, id: row.id, organizationId: row.organization_id });
  if (!matches(hash, row.payload_hash)) throw badRequest("Approval payload mismatch");

  const now = new Date();
  const changed = await database.$executeRaw`
    UPDATE control_approval SET status = 'consumed', consumed_at = ${now}
    WHERE id = ${row.id} AND organization_id = ${row.organization_id} AND status = 'approved' AND expires_at >= ${now}
      AND requested_by <> ${executor} AND payload_hash = ${hash} AND payload_hash_version = ${version}`;
  if (changed !== 1) throw conflict("Approval request was consumed or changed; reload before continuing");
  return { id: row.id, status: "consumed" };
}

async function findApproval(id: unknown, userId: number, label: string): Promise<ApprovalRow> {
  const key = textOf(id).trim();
  if (!key) throw badRequest(`${label} is required`);
  const organizationId = await organizationOf(userId);
  const [row] = await database.$queryRaw<ApprovalRow[]>`
    SELECT * FROM control_approval WHERE id = ${key} AND organization_id = ${organizationId}`;
  if (!row) throw notFound("Approval request not found");
  return row;
}

function requireUnexpired({ expires_at }: ApprovalRow): void {
  if (expires_at < new Date()) throw conflict("Approval request has expired");
}

async function organizationOf(userId: number): Promise<number> {
  const user = await database.user.findUnique({ where: { id: userId }, select: { organizationId: true } });
  if (!user) throw notFound("User organization not found");
  return user.organizationId;
}

function userIdOf(value: unknown, role: string): number {
  const id = Number(value);
  if (!id) throw badRequest(`valid ${role} is required`);
  return id;
}

/** Longer ones would not fit, and an object has no text that tells it from others. */
function keyText(value: unknown): string {
  const text = typeof value === "string" || typeof value === "number" ? String(value) : null;
  if (text === null || text.length > 191)
    throw badRequest("Name the action and its target by texts of at most 191 characters.");
  return text;
}
