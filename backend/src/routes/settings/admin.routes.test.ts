// What an administrator tidies up with one click, and what that click must not touch.
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { database } from "../../database.js";
import { getEvents } from "../../services/frame/audit.service.js";
import { inNewCompany } from "../../testing/company.js";
import { testPassword } from "../../testing/people.js";
import { requestsIn } from "../../testing/requests.js";

// Two maintenance actions run here through their routes, each in a new company and by a person who
// holds only maintenance.run. The first test builds a folder of disposable and precious files,
// cleans it, and compares what was reported with what is left on the disk. The second creates
// invoices with stale names and syncs them. Both repeat the action at the end, to show that a
// second run finds nothing more to do.
test("leftover files go, and only against the password", () =>
  inNewCompany({}, async (company) => {
    const { ask, person } = await requestsIn(company, { privileges: ["maintenance.run"] });
    // Gives the body on success and the bare status otherwise, so refusals compare as numbers.
    // Called without a password, the field is undefined and JSON leaves it out of the request.
    const clean = async (reauthPassword?: string) => {
      const { status, body } = await ask("post", "/admin/cleanup-junk-files", { reauthPassword });
      return status === 200 ? body : status;
    };
    // The folder is made before TMPDIR is changed, so it lies in the machine's real temporary
    // folder, and the cleaning then sees only what this test put there.
    const temporary = mkdtempSync(join(tmpdir(), "kelo-cleanup-"));
    const data = join(temporary, "data");
    const write = (path: string, text: string) => writeFileSync(join(temporary, path), text);
    // The third folder bears the name of a preview file but is a directory. It must stay, together
    // with the file inside it.
    for (const folder of ["data", "kelo-desktop-cache/deep", "kelo-invoice-preview-folder.pdf"]) {
      mkdirSync(join(temporary, folder), { recursive: true });
    }
    // Written in capitals, to show that the name is matched whatever its case.
    write("KELO-Invoice-Preview-7.PDF", "12345");
    write("kelo-invoice-preview-folder.pdf/kelo-invoice-preview-1.pdf", "kept");
    write("invoice.pdf", "kept");
    write("kelo-desktop-cache/deep/page", "123");
    // An empty log still counts as one removed item, with 0 bytes.
    write("data/backend-process.log", "");
    write("data/installer-setup-error.log", "12");
    write("data/backend.env", "kept");
    vi.stubEnv("TMPDIR", temporary);
    vi.stubEnv("DESKTOP_ENV_PATH", join(data, "backend.env"));

    expect([await clean(), await clean("Wrong-Password-1")]).toEqual([401, 401]);
    // Neither a missing nor a wrong password may have deleted anything before the refusal.
    expect(existsSync(join(temporary, "KELO-Invoice-Preview-7.PDF"))).toBe(true);
    // Four items make 5 + 3 + 0 + 2 = 10 bytes. The cache folder counts as one item, with the size
    // of the file deep inside it.
    expect(await clean(testPassword)).toEqual({
      ...{ ok: true, message: "Junk files deleted successfully", removedCount: 4, freedBytes: 10 },
      removed: [
        {
          label: "Temporary print preview",
          path: join(temporary, "KELO-Invoice-Preview-7.PDF"),
          kind: "file",
          bytes: 5,
        },
        {
          ...{ label: "Desktop window disk cache", path: join(temporary, "kelo-desktop-cache") },
          ...{ kind: "directory", bytes: 3 },
        },
        { label: "Backend process log", path: join(data, "backend-process.log"), kind: "file", bytes: 0 },
        { label: "Installer setup error log", path: join(data, "installer-setup-error.log"), kind: "file", bytes: 2 },
      ],
    });
    for (const path of [
      "invoice.pdf",
      "data/backend.env",
      "kelo-invoice-preview-folder.pdf/kelo-invoice-preview-1.pdf",
    ]) {
      expect(readFileSync(join(temporary, path), "utf8"), path).toBe("kept");
    }
    // The process log is reported as removed, yet the file is still there. Even empty it would be
    // counted again, so the test deletes it to let the next run come to 0.
    expect(existsSync(join(data, "backend-process.log"))).toBe(true);
    rmSync(join(data, "backend-process.log"));
    expect(await clean(testPassword)).toMatchObject({
      removedCount: 0,
      message: "No disposable junk files were found",
    });
    vi.unstubAllEnvs();
    rmSync(temporary, { recursive: true });

    // Two refusals, one without a password and one with a wrong one, leave two events; the
    // successful runs add none. The list is polled because an event may be written after the
    // answer has gone out.
    const refusals = async () =>
      (await getEvents({ actorId: person.id, action: "stepUpAuthFailed" })).map(({ area }) => area);
    await expect.poll(refusals).toEqual(["admin", "admin"]);
  }));

test("invoices take the name that their buyer has now", () =>
  inNewCompany({}, async (company) => {
    const { legalEntityId, currencyIds } = company;
    const { ask } = await requestsIn(company, { privileges: ["maintenance.run"] });
    const newVendor = (name: string) => database.vendor.create({ data: { legalEntityId, name } });
    const buyer = { legalEntityId, name: "Zarghona", defaultCurrencyId: currencyIds.USD };
    const withCompany = await database.customer.create({ data: { ...buyer, companyName: "Herat Silk " } });
    const alone = await database.customer.create({ data: { ...buyer, companyName: "" } });
    // The second vendor's name is a single space, which counts as no name at all.
    const [vendor, nameless] = [await newVendor("Balkh Paper"), await newVendor(" ")];
    // Each pair holds an invoice and the name it must bear afterwards. A company name goes before
    // the customer's own, and a vendor before the customer. A vendor with a blank name does not
    // fall back to the customer: the old name stays, as it does when there is nobody to take a
    // name from.
    const cases = [
      [{ customerId: withCompany.id, partnerName: "Herat silk" }, "Herat Silk"],
      [{ customerId: alone.id }, "Zarghona"],
      [{ customerId: alone.id, vendorId: vendor.id, partnerName: "Zarghona" }, "Balkh Paper"],
      [{ customerId: alone.id, vendorId: nameless.id, partnerName: "As it was" }, "As it was"],
      [{ walkInName: "\tPassing by " }, "Passing by"],
      [{ partnerName: "As it was" }, "As it was"],
    ] as const;
    await database.aRInvoice.createMany({
      data: cases.map(([invoice], index) => ({
        ...{ legalEntityId, invoiceNumber: `INV-${index}`, status: "sent", issueDate: new Date() },
        ...{ currencyId: currencyIds.USD, ...invoice },
      })),
    });
    const resync = async () => (await ask("post", "/admin/resync-partner-names")).body;
    // The first, second, third and fifth invoices change, the first merely from "Herat silk" to
    // "Herat Silk". The fourth and sixth are skipped.
    expect(await resync()).toMatchObject({
      updated: 4,
      skipped: 2,
      message: "Re-synced partner names on 4 invoice(s)",
    });
    // Sorted by id, the invoices come back in the order of the cases, so the two lists can be
    // compared place by place.
    const invoices = await database.aRInvoice.findMany({ where: { legalEntityId }, orderBy: { id: "asc" } });
    expect(invoices.map(({ partnerName }) => partnerName)).toEqual(cases.map(([, name]) => name));
    // Names that are already right are skipped, so all six are left alone.
    expect(await resync()).toMatchObject({ updated: 0, skipped: 6 });
  }));
