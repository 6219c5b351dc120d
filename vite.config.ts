import { spawnSync } from "node:child_process";
import { fileURLToPath } from "node:url";
import tailwindcss from "@tailwindcss/vite";
import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";
import { devServerApi } from "./scripts/vite-dev-api.ts";
import { pageDocuments } from "./scripts/vite-pages.ts";
import { serviceWorker } from "./scripts/vite-worker.ts";

/** Shown beside the version. A copy without git has none. */
const commit =
  spawnSync("git", ["rev-parse", "--short=7", "HEAD"], { encoding: "utf8" }).stdout?.trim() ?? "";

export default defineConfig({
  define: { __COMMIT__: JSON.stringify(commit) },
  plugins: [react(), tailwindcss(), pageDocuments(), serviceWorker(), devServerApi()],
  envPrefix: "NEXT_PUBLIC_",
  resolve: { alias: { "@": fileURLToPath(new URL("./src", import.meta.url)) } },
  build: {
    outDir: "dist/web",
    emptyOutDir: true,
    target: "es2022",
    assetsInlineLimit: 0,
    // The lists of what each later script needs would weigh 5 KB before the first screen. The worker holds all scripts anyway.
    modulePreload: { resolveDependencies: () => [] },
    // Every file costs a phone some milliseconds, however small it is: icons and controls that many screens share come together.
    rolldownOptions: {
      output: {
        codeSplitting: {
          groups: [
            { name: "app", tags: ["$initial"], priority: 1 },
            { name: "common", minShareCount: 8, maxModuleSize: 4000 },
          ],
        },
      },
    },
  },
  server: { port: 5173 },
});
