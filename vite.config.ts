// Builds the web client into dist/client, and serves it in development with the API behind it.
import tailwind from "@tailwindcss/vite";
import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";

const apiAddress = process.env.KELO_DEV_API ?? "http://127.0.0.1:5001";

export default defineConfig({
  plugins: [react(), tailwind()],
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
