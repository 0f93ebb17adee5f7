// Functions that stay the same from one drawing to the next, so that memoised views are not drawn again for their sake.
import { useRef, useState } from "react";

type Functions = Record<string, (...given: never[]) => unknown>;

/** Gives an object that never changes. Its functions run those of the latest drawing. */
export function useStableFunctions<Given extends Functions>(functions: Given): Given {
  const latest = useRef(functions);
  latest.current = functions;
  const [stable] = useState(() => {
    const forwarders = Object.keys(functions).map((name) => [
      name,
      (...given: never[]) => latest.current[name]?.(...given),
    ]);
    // The same names with functions of the same form, which the compiler cannot see.
    return Object.fromEntries(forwarders) as Given;
  });
  return stable;
}
