import { fileURLToPath } from "node:url";
import { runnerImport } from "vite";

// Node itself doesn't run TypeScript yet.
await runnerImport("./server/durability/notes-server.ts", {
  configFile: false,
  logLevel: "error",
  resolve: { alias: { "@": fileURLToPath(new URL("../../src", import.meta.url)) } },
});
