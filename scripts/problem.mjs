// @ts-check
// What a person at the terminal reads when something cannot go on: what is wrong, and the way out.

/** Shown by its text alone. Every other error is a fault of ours and is shown with its stack. */
export class Problem extends Error {}

const diskIsFull = /ENOSPC|no space left on device|disk is full|errno: 28\b|OS error code 28\b|The table '.*' is full/i;

/** @param {unknown} error */
export function explain(error) {
  const text = error instanceof Error ? `${error.message}\n${error.stack ?? ""}` : String(error);
  if (diskIsFull.test(text)) {
    return "The disk is full. Free some space (the first start needs about 3 GB) and start again: it goes on where it stopped, and nothing is lost.";
  }
  return error instanceof Problem ? error.message : text.replace(/^(.*)\n\w*Error: \1/, "$1");
}
