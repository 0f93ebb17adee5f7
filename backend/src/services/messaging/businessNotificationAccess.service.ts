// Who may hear of what happens in a company's books, also while nobody is signed in.
import { Prisma } from "../../../../generated/prisma/client.js";
import type { AnyClient } from "../../database.js";
import { limitOf } from "../../pagination.js";

/** What the books themselves tell of: each with the privileges of which one is enough, and the preference that silences it. */
export const SIGNALS = {
  invoiceOverdue: {
    title: "An invoice is overdue",
    preference: "overdueInvoices",
    privileges: ["ar.invoices.manage", "reports.view"],
  },
  paymentReceived: {
    title: "A customer payment was received",
    preference: "paymentReceived",
    privileges: ["ar.receipts.manage", "reports.view"],
  },
  lowStock: {
    title: "An inventory item is below its reorder level",
    preference: "lowStock",
    privileges: ["inventory.manage"],
  },
  targetAchieved: {
    title: "A sales target has been achieved",
    preference: "targetAchieved",
    privileges: ["ar.invoices.manage"],
  },
  periodClosing: {
    title: "An accounting period is closing soon",
    preference: "periodClosing",
    privileges: ["reports.view"],
  },
} as const;

export type SignalKind = keyof typeof SIGNALS;
export type Recipient = { id: number; preferences: unknown };

/**
 * Rights, wishes and locks are part of the question: asked of the first hundred users afterwards, the answer would lack
 * whoever comes after them.
 */
export function recipients(
  client: AnyClient,
  given: {
    legalEntityId: number;
    kind: SignalKind;
    userId?: number | null;
    afterId?: number;
    now?: Date;
    limit?: number;
  },
): Promise<Recipient[]> {
  const { legalEntityId, kind, userId = null, afterId = 0, now = new Date(), limit } = given;
  const { preference, privileges } = SIGNALS[kind];
  const wish = Prisma.sql`JSON_EXTRACT(user.preferences, ${`$.notifications.${preference}`})`;
  // Low stock is told to those who asked for it, everything else to those who have not declined.
  const isWished =
    kind === "lowStock"
      ? Prisma.sql`${wish} = CAST('true' AS JSON)`
      : Prisma.sql`(${wish} = CAST('false' AS JSON)) IS NOT TRUE`;
  return client.$queryRaw<Recipient[]>`
    SELECT user.id, user.preferences
    ${peopleOfOpenBook(legalEntityId, now)}
      AND user.id > ${afterId} AND ${userId === null ? Prisma.sql`TRUE` : Prisma.sql`user.id = ${userId}`}
      AND ${isWished}
      AND EXISTS (
        SELECT 1 FROM UserRole AS assignment
        JOIN Role AS role ON role.id = assignment.roleId AND role.organizationId = user.organizationId
        JOIN RolePermission AS granted ON granted.roleId = role.id
        JOIN Permission AS permission ON permission.id = granted.permissionId
        WHERE assignment.userId = user.id AND permission.\`key\` IN (${Prisma.join([...privileges])})
      )
    ORDER BY user.id LIMIT ${limitOf(limit, 100, 100)}`;
}

/** Whether the user could open the company's primary book at this moment. */
export async function hasCurrentBookAccess(
  client: AnyClient,
  { legalEntityId, userId, now = new Date() }: { legalEntityId: number; userId: number; now?: Date },
): Promise<boolean> {
  const people = await client.$queryRaw<unknown[]>`
    SELECT user.id ${peopleOfOpenBook(legalEntityId, now)} AND user.id = ${userId}`;
  return people.length === 1;
}

/** A book with a password is open to whoever has it unlocked on a device that is in use. Asking does not keep it open. */
function peopleOfOpenBook(legalEntityId: number, now: Date): Prisma.Sql {
  return Prisma.sql`
    FROM LegalEntity AS company
    JOIN AccountingBook AS book
      ON book.legalEntityId = company.id AND book.isPrimary AND book.isStandalone AND book.status = 'active'
    JOIN User AS user ON user.organizationId = company.organizationId AND user.isActive
    JOIN (SELECT MIN(id) AS id FROM LegalEntity) AS first ON first.id IN (company.id, company.bookParentId)
    WHERE company.id = ${legalEntityId} AND (book.passwordHash IS NULL OR EXISTS (
      SELECT 1 FROM BookUnlockSession AS unlocked
      JOIN UserSession AS session ON session.userId = unlocked.userId AND session.sessionId = unlocked.sessionId
      WHERE unlocked.bookId = book.id AND unlocked.userId = user.id AND unlocked.expiresAt > ${now}
        AND session.expiresAt > ${now} AND session.revokedAt IS NULL AND session.appLockedAt IS NULL
    ))`;
}
