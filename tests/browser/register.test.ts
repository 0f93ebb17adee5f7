// A simple register, kept by keys alone.
import { expect, test } from "vitest";
import { asOwner } from "./signedIn.js";

// Takes the register through one chain of steps, in which later ones rely on the records that
// earlier ones left.
test("records are added, changed, archived and found without the mouse", () =>
  asOwner(async (page) => {
    await page.goto("/gallery/register");
    const row = (name: string) => page.getByRole("row", { name });
    await row("Warehouse").waitFor();

    await page.keyboard.press("F4");
    const form = page.getByRole("dialog");
    // Enter on the empty form must bring up the complaint and keep the form open, as the name is
    // typed into it next.
    await page.keyboard.press("Enter");
    await form.getByText("Fill this in").waitFor();
    await page.keyboard.type("Workshop");
    await page.keyboard.press("Enter");
    await row("Workshop").waitFor();

    await row("Office").focus();
    await page.keyboard.press("Enter");
    await form.getByLabel("Code").fill("HQ");
    await page.keyboard.press("Control+Enter");
    await row("Office HQ").waitFor();

    await row("Warehouse").getByText("Warehouse").click();
    await page.keyboard.press("Delete");
    const question = page.getByRole("alertdialog", { name: "Archive" });
    expect(await question.textContent()).toContain("Archive Warehouse. This cannot be undone.");
    await question.getByRole("button", { name: "Archive" }).press("Enter");
    // The row stays after archiving and only loses its "Yes" mark, which may take a moment, hence
    // the poll.
    await expect.poll(() => row("Warehouse").getByRole("img", { name: "Yes" }).count()).toBe(0);

    // Lower-case "hq" finds the code "HQ" given to Office above, and nothing else.
    await page.keyboard.press("Control+f");
    await page.keyboard.type("hq");
    await page.getByText("1 row", { exact: true }).waitFor();
  }));
