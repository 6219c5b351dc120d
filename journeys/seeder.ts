import { fileURLToPath } from "node:url";
import type { BrowserContext, JSHandle } from "@playwright/test";
import { build } from "vite";

export type Seeder = typeof import("../src/testing/seed");

/** The script of the seeder, which the built application doesn't contain. */
export const buildSeeder = () => buildScript("src/testing/seed.ts");

export async function buildScript(entry: string): Promise<string> {
  const result = await build({
    configFile: false,
    publicDir: false,
    logLevel: "warn",
    resolve: { alias: { "@": fileURLToPath(new URL("../src", import.meta.url)) } },
    build: {
      write: false,
      minify: false,
      lib: { entry, formats: ["es"] },
      rolldownOptions: { output: { codeSplitting: false } },
    },
  });
  const [file] = Array.isArray(result) ? (result[0]?.output ?? []) : "output" in result ? result.output : [];
  if (file?.type !== "chunk") throw new Error(`${entry} was not built.`);
  return file.code;
}

/** Runs the script in a page beside the application's, with the same database and storage. */
export async function openScript<Module>(context: BrowserContext, script: string): Promise<JSHandle<Module>> {
  const page = await context.newPage();
  await page.route("**/script.js", (route) =>
    route.fulfill({ contentType: "text/javascript", body: script }),
  );
  // A document that the server really sends: from a made-up one the browser lets no call go to a second server.
  await page.goto("/api/v1/health");
  const module = await page.evaluateHandle((path): Promise<Module> => import(path), "/script.js");
  // The browser draws only the page in front; in the application's, whatever waits for a frame would stand still.
  await context.pages()[0]?.bringToFront();
  return module;
}
