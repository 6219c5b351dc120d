import { createHash } from "node:crypto";
import { readdirSync, readFileSync } from "node:fs";
import { join, relative, sep } from "node:path";
import { fileURLToPath } from "node:url";
import { build, type Plugin } from "vite";
import type { ShellBuild } from "../src/worker/shell.ts";

const NAME = "sw.js";

/** Built last, because the service worker names every file of the application. */
export function serviceWorker(): Plugin {
  let mode: string;
  return {
    name: "service-worker",
    apply: "build",
    configResolved(config) {
      mode = config.mode;
    },
    async writeBundle({ dir }) {
      if (dir) await writeServiceWorker(dir, mode);
    },
  };
}

/** Writes the service worker for the files that the folder holds. */
export async function writeServiceWorker(folder: string, mode = "production"): Promise<void> {
  const root = fileURLToPath(new URL("../", import.meta.url));
  await build({
    configFile: false,
    root,
    mode,
    publicDir: false,
    logLevel: "warn",
    envPrefix: "NEXT_PUBLIC_",
    define: { SHELL_BUILD: JSON.stringify(describeBuild(folder)) },
    build: {
      outDir: folder,
      emptyOutDir: false,
      target: "es2022",
      rollupOptions: {
        input: join(root, "src/worker/service-worker.ts"),
        output: { format: "iife", entryFileNames: NAME },
      },
    },
  });
}

function describeBuild(folder: string): ShellBuild {
  const files = readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile() && !entry.name.startsWith("."))
    .map((entry) => relative(folder, join(entry.parentPath, entry.name)).split(sep).join("/"))
    // A host shows the page for unknown addresses by itself; offline the root's document does.
    .filter((path) => path !== NAME && path !== "404.html")
    .sort()
    .map((path) => ({ url: `/${path}`, revision: hash(readFileSync(join(folder, path)), 16) }));
  return { id: hash(JSON.stringify(files), 12), files };
}

function hash(data: string | Buffer, digits: number): string {
  return createHash("sha256").update(data).digest("hex").slice(0, digits);
}
