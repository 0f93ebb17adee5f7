// The API process's own logger. Code that has a request at hand logs through the request's logger instead.
import { createLogger } from "../../lib/kelo-structured-log.js";

export const logger = createLogger("api");
