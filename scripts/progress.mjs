// @ts-check
// Shows the long steps of a set-up: what is being done, how far it is, and how long it took.

const terminal = process.stdout.isTTY === true;
/** Below this a step is not worth a line. */
const silentMilliseconds = 700;
const plainLineEveryMilliseconds = 15_000;

/**
 * Runs the work; it may call `report("312 of 640")` as often as it likes.
 * @template T
 * @param {string} title
 * @param {(report: (howFar: string) => void) => Promise<T>} work
 * @returns {Promise<T>}
 */
export async function step(title, work) {
  const startedAt = Date.now();
  let howFar = "";
  let lastPlainLine = 0;
  const seconds = () => `${Math.round((Date.now() - startedAt) / 1000)} s`;
  const show = () => {
    const elapsed = Date.now() - startedAt;
    if (elapsed < silentMilliseconds) return;
    const line = `${title} … ${howFar ? `${howFar}, ` : ""}${seconds()}`;
    if (terminal) process.stdout.write(`\r\x1b[K${line.slice(0, (process.stdout.columns ?? 80) - 1)}`);
    else if (lastPlainLine === 0 || Date.now() - lastPlainLine >= plainLineEveryMilliseconds) {
      lastPlainLine = Date.now();
      console.log(line);
    }
  };
  const timer = setInterval(show, 250);
  timer.unref();
  try {
    const result = await work((text) => {
      howFar = text;
    });
    clearInterval(timer);
    if (Date.now() - startedAt >= silentMilliseconds) {
      console.log(`${terminal ? "\r\x1b[K" : ""}${title}: done in ${seconds()}`);
    }
    return result;
  } catch (error) {
    clearInterval(timer);
    if (terminal) process.stdout.write("\r\x1b[K");
    throw error;
  }
}
