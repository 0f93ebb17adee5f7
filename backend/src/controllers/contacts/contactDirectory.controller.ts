// The register of contacts over HTTP.
import { getRegister } from "../../services/contacts/contactDirectory.service.js";
import { answer } from "../_http.js";
import { askerOf } from "../asker.js";

export const register = answer("Load contacts failed", async (request) =>
  getRegister(await askerOf(request), request.query),
);
