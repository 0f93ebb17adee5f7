// Knows which changes are on their way to the server, so that leaving can warn and lists can refresh.

type WriteListener = (write: { path: string; succeeded: boolean }) => void;

const listeners = new Set<WriteListener>();
let running = 0;

/** Notes a change that is being sent; the returned function tells how it ended. */
export function trackWrite(path: string): (succeeded: boolean) => void {
  running += 1;
  return (succeeded) => {
    running -= 1;
    for (const listener of listeners) listener({ path, succeeded });
  };
}

export function hasRunningWrites(): boolean {
  return running > 0;
}

export function subscribeWrites(listener: WriteListener): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
