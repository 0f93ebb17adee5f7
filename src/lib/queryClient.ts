// What the client remembers of the server's answers, and when it asks again.
import { QueryClient } from "@tanstack/react-query";
import { readStoredProfile, subscribeUserChanges } from "./session.js";
import { subscribeWrites } from "./writeTracker.js";

export const queryClient = new QueryClient({
  defaultOptions: {
    // The request function repeats what may be repeated; another layer of repeats would only delay the message.
    queries: { retry: false, staleTime: 30_000, refetchOnWindowFocus: true },
    mutations: { retry: false },
  },
});

// Whatever was saved may show in any list, total or balance on screen, so all of them are read again.
subscribeWrites(({ path, succeeded }) => {
  const changesRecords = !path.startsWith("/auth/") && !path.startsWith("/settings/me/");
  if (succeeded && changesRecords) void queryClient.invalidateQueries();
});

// The next person at this window must not see for a moment what the last one was allowed to.
let personId = readStoredProfile()?.id;
subscribeUserChanges(() => {
  const id = readStoredProfile()?.id;
  if (id !== personId) queryClient.clear();
  personId = id;
});
