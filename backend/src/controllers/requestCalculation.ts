// Stops a read-only calculation when the person who asked has gone. A write is never stopped this way.
import type { Request, Response } from "express";

export function requestCalculation(request: Request, response: Response): { signal: AbortSignal; cleanup: () => void } {
  const controller = new AbortController();
  const abort = () => controller.abort();
  const closed = () => {
    if (!response.writableEnded) abort();
  };
  // Not asked of the request: that counts as destroyed once its body has been read.
  if (response.destroyed) abort();
  request.once("aborted", abort);
  response.once("close", closed);
  return {
    signal: controller.signal,
    cleanup: () => {
      request.off("aborted", abort);
      response.off("close", closed);
    },
  };
}
