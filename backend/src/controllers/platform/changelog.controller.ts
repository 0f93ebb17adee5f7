// Tells whoever is signed in what the latest releases brought.
import { getChangelog as readChangelog } from "../../services/platform/changelog.service.js";
import { answer, queryText } from "../_http.js";

export const getChangelog = answer("Load changelog failed", (request) =>
  readChangelog({ since: queryText(request, "since") }),
);
