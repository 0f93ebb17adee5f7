// @ts-check
// Shows the long steps of a set-up: what is being done, how far it is, and how long it took.

/** Below this a step is not worth a line. */
const silentMilliseconds = 700;
const plainLineEveryMilliseconds = 15_000;
const terminal = process.stdout.isTTY === true;

/** @type {Set<{ title: string, startedAt: number, howFar: string, lastPlainLine: number }>} */
const running = new Set();

/**
 * Runs the work; it may call `report("312 of 640")` as often as it likes. Several steps may run at once.
 * @template T
 * @param {string} title
 * @param {(report: (howFar: string) => void) => Promise<T>} work
 * @returns {Promise<T>}
 */
export async function step(title, work) {
  const self = { title, startedAt: Date.now(), howFar: "", lastPlainLine: 0 };
  running.add(self);
  const timer = setInterval(show, 250);
  timer.unref();
  const end = () => {
    clearInterval(timer);
    running.delete(self);
    if (terminal) process.stdout.write("\r\x1b[K");
  };
  try {
    const result = await work((howFar) => {
      self.howFar = howFar;
    });
    end();
    if (Date.now() - self.startedAt >= silentMilliseconds) console.log(`${title}: done in ${secondsOf(self)}`);
    return result;
  } catch (error) {
    end();
    throw error;
  }
}

function show() {
  const longOnes = [...running].filter(({ startedAt }) => Date.now() - startedAt >= silentMilliseconds);
  if (longOnes.length === 0) return;
  if (terminal) {
    const line = longOnes.map(describe).join("   ");
    process.stdout.write(`\r\x1b[K${line.slice(0, (process.stdout.columns || 80) - 1)}`);
    return;
  }
  // A log keeps every line, so it gets few.
  for (const step of longOnes.filter(({ lastPlainLine }) => Date.now() - lastPlainLine >= plainLineEveryMilliseconds)) {
    step.lastPlainLine = Date.now();
    console.log(describe(step));
  }
}

function describe(/** @type {{ title: string, startedAt: number, howFar: string }} */ step) {
  return `${step.title} … ${step.howFar ? `${step.howFar}, ` : ""}${secondsOf(step)}`;
}

function secondsOf(/** @type {{ startedAt: number }} */ { startedAt }) {
  return `${Math.round((Date.now() - startedAt) / 1000)} s`;
}
