// Builds the web client into dist/client, and serves it in development with the API behind it.
import { randomBytes } from "node:crypto";
import { readFileSync } from "node:fs";
import { promisify } from "node:util";
import { brotliCompress } from "node:zlib";
import tailwind from "@tailwindcss/vite";
import react from "@vitejs/plugin-react";
import { defineConfig, type Plugin } from "vite";
import packageFile from "./package.json" with { type: "json" };

const apiAddress = process.env.KELO_DEV_API ?? "http://127.0.0.1:5001";

const builtAt = new Date().toISOString();
const buildId = `${packageFile.version}-${builtAt.replace(/\D/g, "").slice(0, 14)}-${randomBytes(4).toString("hex")}`;

export default defineConfig({
  plugins: [react(), tailwind(), versionFile(), scriptBeforePaint(), packedCopies()],
  define: {
    "import.meta.env.KELO_VERSION": JSON.stringify(packageFile.version),
    "import.meta.env.KELO_BUILD_ID": JSON.stringify(buildId),
  },
  build: { outDir: "dist/client", emptyOutDir: true, target: "es2022", chunkSizeWarningLimit: 1000 },
  server: {
    host: "127.0.0.1",
    proxy: {
      // Pages and API routes share their paths (/customers): a browser asking for a page wants the client.
      "^/(?!src/|@|node_modules/|lib/|index\\.html)": {
        target: apiAddress,
        bypass: (request) => (request.headers.accept?.includes("text/html") ? "/index.html" : undefined),
      },
    },
  },
});

/** Open clients poll this file to learn of a newer build. */
function versionFile(): Plugin {
  const version = { product: "Kelo Rorovi", version: packageFile.version, buildId, builtAt };
  return {
    name: "version-file",
    generateBundle() {
      this.emitFile({ type: "asset", fileName: "version.json", source: JSON.stringify(version) });
    },
  };
}

/** Beside each script and style a copy packed as tightly as can be: far too slow to do for every visitor. */
function packedCopies(): Plugin {
  const pack = promisify(brotliCompress);
  return {
    name: "packed-copies",
    generateBundle: {
      order: "post",
      async handler(_options, bundle) {
        const files = Object.values(bundle).filter(({ fileName }) => /\.(js|css)$/.test(fileName));
        const packed = files.map(async (file) => {
          const source = await pack(file.type === "chunk" ? file.code : file.source);
          this.emitFile({ type: "asset", fileName: `${file.fileName}.br`, source });
        });
        await Promise.all(packed);
      },
    },
  };
}

/** Adds the one script that the page waits for, under a name that changes with it, as all files here may be kept for good. */
function scriptBeforePaint(): Plugin {
  const path = "src/beforePaint.js";
  return {
    name: "script-before-paint",
    buildStart() {
      if (this.environment.mode !== "build") return;
      this.emitFile({ type: "asset", name: "beforePaint.js", source: readFileSync(path) });
    },
    transformIndexHtml: {
      order: "post",
      handler(_html, { bundle }) {
        const asset = Object.values(bundle ?? {}).find(({ fileName }) => fileName.includes("beforePaint"));
        return [{ tag: "script", attrs: { src: `/${asset?.fileName ?? path}` }, injectTo: "head-prepend" }];
      },
    },
  };
}
