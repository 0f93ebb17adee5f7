// @ts-check
// Finds the MySQL server program, or fetches it into vendor/mysql without installing anything on the machine.
import {
  chmodSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from "node:fs";
import { dirname, join } from "node:path";
import { inCheckout } from "./checkout.mjs";
import { lastLines, onPath, run } from "./commands.mjs";
import { Problem } from "./problem.mjs";
import { step } from "./progress.mjs";

const vendor = inCheckout("vendor", "mysql");
const keyringPath = "/usr/share/keyrings/debian-archive-keyring.gpg";

const wayOut =
  "Install MySQL 8.4 or newer so that `mysqld` is on the PATH, or name a running server: DATABASE_URL=mysql://USER:PASSWORD@HOST:3306/DATABASE npm start";

/** The path of `mysqld`. */
export async function mysqlProgram() {
  const fetched = join(vendor, "bin", "mysqld");
  if (existsSync(fetched)) return fetched;
  const installed = onPath("mysqld");
  if (installed && (await isRecentMysql(installed))) return installed;
  if (!onPath("apt-get") || !onPath("dpkg-deb")) throw new Problem(`This machine has no MySQL server. ${wayOut}`);
  await step("Getting the MySQL database server", fetchFromDebian);
  return fetched;
}

/** MariaDB calls its program `mysqld` too, but lacks table encryption and grants that the books rely on. */
async function isRecentMysql(/** @type {string} */ program) {
  const { output } = await run(program, ["--no-defaults", "--version"]);
  const [, major, minor] = /Ver (\d+)\.(\d+)/.exec(output) ?? [];
  return !/mariadb/i.test(output) && Number(major) * 100 + Number(minor) >= 804;
}

/**
 * Debian keeps MySQL in its unstable suite alone. apt fetches it and checks the signatures, with lists and folders of
 * its own, so that the machine's packages stay as they are.
 * @param {(howFar: string) => void} report
 */
async function fetchFromDebian(report) {
  const work = `${vendor}.part`;
  rmSync(work, { recursive: true, force: true });
  mkdirSync(join(work, "state/lists/partial"), { recursive: true });
  mkdirSync(join(work, "cache/archives/partial"), { recursive: true });
  const keyring = existsSync(keyringPath) ? keyringPath : await fetchKeyring(work);
  writeFileSync(join(work, "status"), "");
  writeFileSync(join(work, "sources.list"), `deb [signed-by=${keyring}] ${debianMirror()} sid main\n`);
  // A settings file takes paths with blanks in them, which the command line's -o does not.
  writeFileSync(
    join(work, "apt.conf"),
    [
      `Dir::Etc::sourcelist "${join(work, "sources.list")}";`,
      `Dir::Etc::sourceparts "/dev/null";`,
      `Dir::State "${join(work, "state")}";`,
      `Dir::State::status "${join(work, "status")}";`,
      `Dir::Cache "${join(work, "cache")}";`,
      `APT::Status-Fd "1";`,
      `APT::Sandbox::User "root";`,
    ].join("\n"),
  );
  const apt = async (/** @type {string} */ what, /** @type {string[]} */ ...words) => {
    const { ok, output } = await run("apt-get", words, {
      env: { ...process.env, APT_CONFIG: join(work, "apt.conf"), LC_ALL: "C" },
      onText: (text) => {
        const percent = text
          .match(/dlstatus:\d+:(\d+)/g)
          ?.at(-1)
          ?.split(":")[2];
        if (percent) report(`${what} ${percent} %`);
      },
    });
    if (!ok) throw new Problem(`MySQL could not be fetched from Debian's packages. ${wayOut}\n\n${lastLines(output)}`);
  };
  await apt("package list", "update");
  await apt(
    "download",
    ...["install", "-y", "--download-only", "--no-install-recommends", "mysql-server-core", "mysql-client-core"],
  );

  report("unpacking");
  const packages = readdirSync(join(work, "cache/archives")).filter((name) => /^(?!perl|libperl).*\.deb$/.test(name));
  for (const name of packages) {
    const { ok, output } = await run("dpkg-deb", ["-x", join(work, "cache/archives", name), join(work, "files")]);
    if (!ok) throw new Problem(`The package ${name} could not be unpacked.\n\n${lastLines(output)}`);
  }
  writeWrappers(join(work, "files"));
  rmSync(vendor, { recursive: true, force: true });
  renameSync(join(work, "files"), vendor);
  rmSync(work, { recursive: true, force: true });
}

/** Ubuntu has Debian's keys only as a package, whose signature its own apt checks. */
async function fetchKeyring(/** @type {string} */ work) {
  await run("apt-get", ["download", "debian-archive-keyring"], { cwd: work });
  const archive = readdirSync(work).find((name) => name.startsWith("debian-archive-keyring"));
  if (!archive) throw new Problem(`Debian's signing keys are not on this machine. ${wayOut}`);
  await run("dpkg-deb", ["-x", join(work, archive), join(work, "keys")]);
  return join(work, "keys", keyringPath);
}

/** The mirror that the machine itself uses is the one that it reaches. */
function debianMirror() {
  const sources = ["/etc/apt/sources.list"];
  if (existsSync("/etc/apt/sources.list.d")) {
    sources.push(...readdirSync("/etc/apt/sources.list.d").map((name) => `/etc/apt/sources.list.d/${name}`));
  }
  for (const source of sources.filter((path) => existsSync(path))) {
    const mirror = /^[^#\n]*?(https?:\/\/\S+\/debian)\/?(\s|$)/m.exec(readFileSync(source, "utf8"))?.[1];
    if (mirror) return mirror;
  }
  return "http://deb.debian.org/debian";
}

/**
 * The programs are newer than the machine's C library, so they run through the loader that came with them. The
 * wrappers find everything from their own place: the checkout can be moved.
 */
function writeWrappers(/** @type {string} */ files) {
  const everything = readdirSync(files, { recursive: true, encoding: "utf8" });
  const loader = everything.find((path) => /(^|\/)ld-linux[^/]*\.so\.\d+$/.test(path) && !path.startsWith("usr/share"));
  const library = everything.find((path) => path.endsWith("/libc.so.6"));
  if (!loader || !library) throw new Problem(`The fetched MySQL server lacks its C library. ${wayOut}`);
  const libraries = [dirname(library), "usr/lib"].map((path) => `$here/${path}`).join(":");
  mkdirSync(join(files, "bin"), { recursive: true });
  const programs = { mysqld: "usr/sbin", mysql: "usr/bin", mysqldump: "usr/bin" };
  for (const [name, folder] of Object.entries(programs)) {
    const ownPlaces =
      name === "mysqld"
        ? ' --basedir="$here/usr" --lc-messages-dir="$here/usr/share/mysql" --plugin-dir="$here/usr/lib/mysql/plugin"'
        : "";
    const script = `#!/bin/sh
here=$(cd "$(dirname "$0")/.." && pwd)
exec "$here/${loader}" --library-path "${libraries}" "$here/${folder}/${name}" "$@"${ownPlaces}
`;
    writeFileSync(join(files, "bin", name), script);
    chmodSync(join(files, "bin", name), 0o755);
  }
}
