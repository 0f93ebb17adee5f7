// Whatever comes first, a message never tells of rows that a restore is just replacing.
import { setTimeout as pause } from "node:timers/promises";
import { expect, test } from "vitest";
import { createBaseClient, database, extendDatabaseClient, getControlPlaneClient } from "../../database.js";
import {
  assertRestoreScope,
  assertSameDatabase,
  withDeliveryLease,
  withRestoreBarrier,
} from "./deliveryRestoreBarrier.service.js";

/**
 * Sets deliveries and restores against each other, with work held open by hand or by short timers,
 * and tells most refusals apart by their code. The state is kept by physical database in the
 * service module and outlives a single test. What a test begins must therefore have ended before
 * the next one starts, or that one meets a count or a barrier that is not its own.
 */
const clientAt = (url: string) => extendDatabaseClient(createBaseClient(url));
const own = getControlPlaneClient();
/**
 * Another database name gives it a state of its own. Nothing is queried through it here.
 */
const other = clientAt("mysql://somebody@db.example/other");
const refusal = (code: string) => ({ code });

/** Work that goes on until it is told to end. */
function openWork() {
  // A promise runs its executor at once, so `end` is already the resolver when it is returned
  // below.
  let end = () => {};
  const ended = new Promise<void>((resolve) => {
    end = resolve;
  });
  return { work: () => ended, end };
}

test("a restore waits for what is being delivered, lets nothing new begin, and admits everything again afterwards", async () => {
  const order: string[] = [];
  const first = openWork();
  // Counted before the call returns, so the restore below finds one delivery running.
  const delivery = withDeliveryLease(own, async () => {
    await first.work();
    // Part of what runs already: without it the delivery could never end.
    await withDeliveryLease(database, async () => order.push("nested delivery"));
  });
  const restore = withRestoreBarrier(own, async () => {
    order.push("restore");
    await expect(withDeliveryLease(own, () => 1)).rejects.toMatchObject(refusal("DELIVERY_RESTORE_IN_PROGRESS"));
  });
  // The restore still waits and its work has not begun, but the barrier has stood since the call.
  await expect(withDeliveryLease(own, () => 1)).rejects.toMatchObject(refusal("DELIVERY_RESTORE_IN_PROGRESS"));
  // Called from outside the restore's own context, this is a second restore and not a part of the
  // first.
  await expect(withRestoreBarrier(own, () => 1)).rejects.toMatchObject(refusal("RESTORE_ALREADY_RUNNING"));
  expect(await withDeliveryLease(other, () => "elsewhere")).toBe("elsewhere");
  // The nested lease raises the count to 2 and lowers it to 1; only when the outer one ends does
  // it reach 0 and wake the restore.
  first.end();
  await Promise.all([delivery, restore]);
  expect(order).toEqual(["nested delivery", "restore"]);
  expect(await withDeliveryLease(own, () => 1)).toBe(1);
});

test("a restore gives up on deliveries that do not end, and leaves them alone", async () => {
  const long = openWork();
  const delivery = withDeliveryLease(own, long.work);
  const restored: string[] = [];
  const restore = withRestoreBarrier(own, () => restored.push("x"), { timeoutMs: 10 });
  await expect(restore).rejects.toMatchObject(refusal("BACKUP_DELIVERY_DRAIN_TIMEOUT"));
  long.end();
  await delivery;
  // The timeout took the barrier down again without running the work, so `restored` is empty and a
  // new restore is admitted.
  expect([restored, await withRestoreBarrier(own, () => "again")]).toEqual([[], "again"]);
});

test("a delivery cannot restore its own database, nor deliver once it has ended", async () => {
  let leftBehind: Promise<unknown> = Promise.resolve();
  await withDeliveryLease(own, async () => {
    await expect(withRestoreBarrier(own, () => 1)).rejects.toMatchObject(refusal("RESTORE_DELIVERY_REENTRANT"));
    expect(await withRestoreBarrier(other, () => "other")).toBe("other");
    // The timer inherits the delivery's context. It fires after 10 ms, inside the restore of 30 ms
    // below, when that delivery is no longer active and so admits nothing.
    leftBehind = pause(10).then(() => withDeliveryLease(own, () => 1));
    // Keeps the rejection from counting as unhandled until it is checked at the end.
    leftBehind.catch(() => undefined);
  });
  await withRestoreBarrier(own, () => pause(30));
  await expect(leftBehind).rejects.toMatchObject(refusal("DELIVERY_RESTORE_IN_PROGRESS"));
});

test("a restore ends with all it has begun, and fails with any of it", async () => {
  const order: string[] = [];
  let late: Promise<unknown> = Promise.resolve();
  const restore = withRestoreBarrier(own, async () => {
    // Deliberately not awaited: the outer restore must itself wait for this part and fail with it.
    void withRestoreBarrier(own, async () => {
      await pause(20);
      order.push("part");
      throw new Error("Part failed");
    });
    // At 10 ms the outer work has returned, so its scope is closed, while the part keeps the
    // barrier up until 20 ms. Joining is then refused as expired.
    late = pause(10).then(() => withRestoreBarrier(own, () => 1));
    late.catch(() => undefined);
    order.push("whole");
  });
  await expect(restore).rejects.toThrow("Part failed");
  await expect(late).rejects.toMatchObject(refusal("RESTORE_SCOPE_EXPIRED"));
  expect(order).toEqual(["whole", "part"]);
});

test("a transaction belongs to the database it was opened on, and counts only inside its restore", async () => {
  await own.$transaction(async (transaction) => {
    assertSameDatabase(own, transaction);
    expect(() => assertSameDatabase(other, transaction)).toThrow("does not match");
    expect(() => assertRestoreScope(transaction)).toThrow("active restore barrier");
    // Opened through the transaction and proved through the client: the scope goes by database,
    // not by client object.
    await withRestoreBarrier(transaction, () => assertRestoreScope(own));
  });
});

// Port 3306 is the default, the case of the host and the query do not count, and the names of the
// local machine are one. Another database name or port makes another database.
test.each([
  ["mysql://a:b@localhost/books", "mysql://127.0.0.1:3306/books?connection_limit=2", true],
  ["mysql://DB.example/books", "mysql://db.example:3306/books", true],
  ["mysql://[::1]/books", "mysql://localhost/books", true],
  ["mysql://db.example/books", "mysql://db.example/others", false],
  ["mysql://db.example:3307/books", "mysql://db.example/books", false],
])("%s and %s are the same database: %s", (one, another, same) => {
  const compare = () => assertSameDatabase(clientAt(one), clientAt(another));
  // A mismatch throws and fails the test by itself.
  if (same) compare();
  else expect(compare).toThrow("does not match");
});
