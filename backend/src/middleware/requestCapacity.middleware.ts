// Holds the number of requests in progress, so that a flood is refused at once instead of slowing everybody down.
import type { RequestHandler } from "express";

const capacity = 128;
let inProgress = 0;

export const limitRequestCapacity: RequestHandler = (request, response, next) => {
  // A busy server is alive: refusing this question would have it restarted.
  if (request.path === "/healthz") return next();
  if (inProgress >= capacity) {
    response.status(503).json({ code: "REQUEST_CAPACITY_BUSY" });
    return;
  }
  inProgress += 1;
  // Comes exactly once, after the answer or when the caller has gone away.
  response.once("close", () => {
    inProgress -= 1;
  });
  next();
};
