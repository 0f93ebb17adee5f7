// What every small form needs: one request at a time, and the sentence that says why it failed.
import { useRef, useState } from "react";
import { messageOf } from "./apiErrors.js";

/** `send` throws an error whose message the person can read, also for what is wrong before anything is sent. */
export function useSubmission(send: () => Promise<unknown>) {
  const isRunning = useRef(false);
  const [busy, setBusy] = useState(false);
  const [problem, setProblem] = useState("");

  const submit = async (event?: { preventDefault: () => void }) => {
    event?.preventDefault();
    // Two quick presses arrive before the button has had time to change.
    if (isRunning.current) return;
    isRunning.current = true;
    setBusy(true);
    setProblem("");
    try {
      await send();
    } catch (error) {
      setProblem(messageOf(error));
    } finally {
      isRunning.current = false;
      setBusy(false);
    }
  };
  return { busy, problem, setProblem, submit };
}
