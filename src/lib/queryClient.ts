// What the client remembers of the server's answers, and when it asks again.
import { QueryClient } from "@tanstack/react-query";

export const queryClient = new QueryClient({
  defaultOptions: {
    // The request function repeats what may be repeated; another layer of repeats would only delay the message.
    queries: { retry: false, staleTime: 30_000, refetchOnWindowFocus: true },
    mutations: { retry: false },
  },
});
