// The mail servers that a company may name for itself: encrypted, public, and never one of ours.
import { expect, test } from "vitest";
import { verifyCompanySmtp } from "./smtpTransport.js";

test.each([
  [{ host: "127.0.0.1" }, "Company SMTP must use a public hostname"],
  [{ host: "LOCALHOST." }, "Company SMTP must use a public hostname"],
  [{ host: "database.internal" }, "Company SMTP must use a public hostname"],
  [{ host: "mail.example/../x" }, "A valid SMTP host and secure port are required"],
  [{ port: 25 }, "A valid SMTP host and secure port are required"],
  [{ password: "" }, "SMTP authentication is required"],
])("%o is refused: %s", async (wrong, refusal) => {
  const given = { host: "mail.example", port: 587, username: "a@company.example", password: "secret", ...wrong };
  await expect(verifyCompanySmtp(given)).rejects.toThrow(refusal);
});
