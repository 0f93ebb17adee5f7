// Who may talk about which document.
import { expect, test } from "vitest";
import { database } from "../../database.js";
import { inNewCompany } from "../../testing/company.js";
import { writeJournal } from "../../testing/journals.js";
import { type Ask, requestsIn } from "../../testing/requests.js";

/**
 * An answer's error code goes before its message, and the trim leaves a bare "200" when a
 * successful answer has neither.
 */
const outcome = async (answer: ReturnType<Ask>) => {
  const { status, body } = await answer;
  return `${status} ${body.code ?? body.message ?? ""}`.trim();
};

test("remarks are read by whoever may see the document, and taken back by their author", () =>
  inNewCompany({}, async (company) => {
    const { id } = await writeJournal(company, "2026-01-01", [
      { code: "1000", debit: "1" },
      { code: "4000", credit: "1" },
    ]);
    // The first two hold the same right and differ only as persons, so what one may do and the
    // other may not depends on authorship. The third can change settings but lacks "reports.view".
    const [author, other, manager] = [
      await requestsIn(company, { privileges: ["reports.view"], user: { name: "Mina" } }),
      await requestsIn(company, { privileges: ["reports.view"] }),
      await requestsIn(company, { privileges: ["settings.manage"] }),
    ];
    const place = `/annotations/journalEntry/${id}`;
    const say = (body: unknown) => author.ask("post", place, { body });
    const first = await say("  Why cash?  ");
    expect(first).toMatchObject({
      status: 201,
      body: { comment: { body: "Why cash?", authorName: "Mina", authorId: author.person.id } },
    });
    expect((await say("x".repeat(2000))).status).toBe(201);
    // The limit is 2000 characters: that length passed just above and one more fails. A single
    // blank is refused like a missing body.
    expect([await outcome(say("x".repeat(2001))), await outcome(say(" ")), await outcome(say({}))]).toEqual([
      "400 VALIDATION_FAILED",
      "400 VALIDATION_FAILED",
      "400 VALIDATION_FAILED",
    ]);
    // "Why cash?" has 9 characters once its outer blanks are gone. The older remark comes first.
    expect((await other.ask("get", place)).body.comments.map(({ body }: { body: string }) => body.length)).toEqual([
      9, 2000,
    ]);

    const remove = (ask: Ask) => outcome(ask("delete", `/annotations/${first.body.comment.id}`));
    // The deletions run one after another, and the order matters: once the author has succeeded,
    // the same request finds nothing.
    expect([
      await remove(other.ask),
      await remove(manager.ask),
      await remove(author.ask),
      await remove(author.ask),
    ]).toEqual(["403 FORBIDDEN", "403 AUTH_MISSING_PRIVILEGE", "200", "404 NOT_FOUND"]);
    // An id that is a number but fits no journal gives 404, while one with fourteen digits is
    // refused as an id, with 400.
    expect(
      await Promise.all(
        [
          "/annotations/user/1",
          "/annotations/journalEntry/x",
          "/annotations/arInvoice/1",
          "/annotations/journalEntry/999999999",
          "/annotations/journalEntry/99999999999999",
        ].map((path) => outcome(author.ask("get", path))),
      ),
    ).toEqual([
      "400 ANNOTATION_INVALID_DOCUMENT",
      "400 ANNOTATION_INVALID_ID",
      "403 AUTH_MISSING_PRIVILEGE",
      "404 ANNOTATION_DOCUMENT_NOT_FOUND",
      "400 ANNOTATION_INVALID_ID",
    ]);
    // Two remarks were stored and one was taken back.
    expect(await database.transactionComment.count()).toBe(1);
  }));
