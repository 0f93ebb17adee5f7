// @ts-check
// Imported before everything else: an older Node.js would stop at the first thing it does not know, with a riddle.

const [major = 0, minor = 0] = process.versions.node.split(".").map(Number);
if (major < 20 || (major === 20 && minor < 19)) {
  console.error(
    `Kelo Rorovi needs Node.js 20.19 or newer; this is ${process.versions.node}. Get one from https://nodejs.org`,
  );
  process.exit(1);
}
