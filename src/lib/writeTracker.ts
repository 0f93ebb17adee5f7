// Tells of every change that was sent to the server, and how it ended, so that lists can refresh.

type WriteListener = (write: { path: string; succeeded: boolean }) => void;

const listeners = new Set<WriteListener>();

/** For a change that is being sent: the returned function tells how it ended. */
export function trackWrite(path: string): (succeeded: boolean) => void {
  return (succeeded) => {
    for (const listener of listeners) listener({ path, succeeded });
  };
}

export function subscribeWrites(listener: WriteListener): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
