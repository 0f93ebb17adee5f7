// Keeps the server's own files to the account that runs it: folders 0700, files 0600, and no links that lead elsewhere.
import { constants } from "node:fs";
import { chmod, lstat, mkdir, open, readdir } from "node:fs/promises";
import { join } from "node:path";
import { field, internal } from "../errors.js";

/** Makes the folder private, creating it with its parents when it is missing. */
export async function privateDirectory(path: string): Promise<void> {
  await mkdir(path, { recursive: true, mode: 0o700 });
  if (!(await lstat(path)).isDirectory()) throw internal("Private data directory must not be a symbolic link");
  await chmod(path, 0o700);
}

export async function privateFile(path: string): Promise<void> {
  // Looked at and changed through one handle: between two looks at a path, a link could take the file's place.
  // Without waiting, since opening a pipe would wait for somebody at its other end.
  const file = await open(path, constants.O_RDONLY | (constants.O_NOFOLLOW ?? 0) | (constants.O_NONBLOCK ?? 0));
  try {
    if (!(await file.stat()).isFile()) throw internal("Private data must be a regular file");
    await file.chmod(0o600);
  } finally {
    await file.close();
  }
}

/** Makes everything in the folder private. A missing folder is left alone. */
export async function hardenPrivateTree(path: string): Promise<void> {
  if (await isMissing(path)) return;
  await privateDirectory(path);
  for (const entry of await readdir(path, { withFileTypes: true })) {
    const inside = join(path, entry.name);
    if (entry.isDirectory()) await hardenPrivateTree(inside);
    else if (entry.isFile()) await privateFile(inside);
    else throw internal("Private data tree contains a symbolic link or unsupported file");
  }
}

async function isMissing(path: string): Promise<boolean> {
  return lstat(path).then(
    () => false,
    (error) => {
      if (field(error, "code") === "ENOENT") return true;
      throw error;
    },
  );
}
