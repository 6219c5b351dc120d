import { fileURLToPath } from "node:url";
import { build } from "vite";

/** Called with the folder to build into. Each entry becomes a program of the same name there. */
await build({
  configFile: false,
  publicDir: false,
  logLevel: "warn",
  resolve: { alias: { "@": fileURLToPath(new URL("../src", import.meta.url)) } },
  build: {
    ssr: true,
    target: "node20",
    outDir: process.argv[2],
    emptyOutDir: true,
    rollupOptions: { input: ["server/main.ts", "server/operator.ts"] },
  },
});
