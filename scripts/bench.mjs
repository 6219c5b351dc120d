import { fileURLToPath } from "node:url";
import { ensureBuilt } from "./build.mjs";
import { ensureInstalled } from "./install.mjs";

process.chdir(fileURLToPath(new URL("../", import.meta.url)));
ensureInstalled();
if (ensureBuilt()) {
  const { createServer } = await import("vite");
  const vite = await createServer({ server: { middlewareMode: true }, appType: "custom", logLevel: "warn" });
  try {
    await vite.ssrLoadModule(`/bench/${process.argv[2] ?? "main"}.ts`);
  } finally {
    await vite.close();
  }
} else process.exitCode = 1;
