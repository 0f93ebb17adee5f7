// Remarks on documents, over HTTP.
import type { Request } from "express";
import { recordOf } from "../../../../lib/isRecord.js";
import { unauthorized } from "../../errors.js";
import { addComment, deleteComment, listComments } from "../../services/ledger/transactionComments.service.js";
import { answer } from "../_http.js";

/**
 * Lists, adds and deletes comments on a document, which the route names by type and id. Each
 * handler gets the signed-in user from readerOf, which throws when there is none, so no comment
 * service is called without a user.
 */
const documentOf = ({ params: { documentType, documentId } }: Request) => ({ documentType, documentId });

export const list = answer("Load comments failed", async (request) => ({
  comments: await listComments(readerOf(request), documentOf(request)),
}));

export const add = answer("Add comment failed", async (request, response) => {
  const { body } = recordOf(request.body);
  // Only the text comes from the request body. The document is taken from the route, so other
  // fields in the body have no effect.
  const comment = await addComment(readerOf(request), { ...documentOf(request), body });
  response.status(201);
  return { comment };
});

export const remove = answer("Delete comment failed", async (request) => {
  await deleteComment(readerOf(request), request.params.id);
  return { ok: true };
});

function readerOf({ authUser }: Request) {
  if (!authUser) throw unauthorized("User organization not found.");
  return authUser;
}
