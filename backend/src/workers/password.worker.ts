// Hashes and compares passwords on a thread of its own, so that a sign-in holds up nobody else's request.
import { parentPort } from "node:worker_threads";
import { createHttpError } from "../errors.js";
import { answerRequests } from "../services/frame/workerThread.js";
import { compareSync, hashSync } from "../services/identity/bcryptPassword.js";

answerRequests(parentPort, {
  hash: ({ password }: { password: string }) => discreetly(() => hashSync(password)),
  compare: ({ password, hash }: { password: string; hash: string }) => discreetly(() => compareSync(password, hash)),
});

/** Whatever goes wrong, no text of the library leaves the thread: it could carry the password. */
function discreetly<Result>(work: () => Result): Result {
  try {
    return work();
  } catch {
    throw createHttpError("Password operation failed.", { status: 503, code: "PASSWORD_WORK_FAILED" });
  }
}
