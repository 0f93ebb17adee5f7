// Remembers on this device that somebody new has come in, until the tour was offered to them.
import { readStored, writeStored } from "./browserStorage.js";

const key = "kelo.tour.v1";
const wanted = "wanted";

export function offerTour(): void {
  // Who has seen it here once is not asked again.
  if (readStored(key) === null) writeStored(key, wanted);
}

export function isTourWanted(): boolean {
  return readStored(key) === wanted;
}

export function noteTourOffered(): void {
  if (isTourWanted()) writeStored(key, String(Date.now()));
}
