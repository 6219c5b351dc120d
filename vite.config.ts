import { fileURLToPath } from "node:url";
import tailwindcss from "@tailwindcss/vite";
import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";
import { devServerApi } from "./scripts/vite-dev-api.ts";
import { pageDocuments } from "./scripts/vite-pages.ts";
import { serviceWorker } from "./scripts/vite-worker.ts";

export default defineConfig({
  plugins: [react(), tailwindcss(), pageDocuments(), serviceWorker(), devServerApi()],
  envPrefix: "NEXT_PUBLIC_",
  resolve: { alias: { "@": fileURLToPath(new URL("./src", import.meta.url)) } },
  build: { outDir: "dist/web", emptyOutDir: true, target: "es2022", assetsInlineLimit: 0 },
  server: { port: 5173 },
});
