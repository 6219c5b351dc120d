import { fileURLToPath } from "node:url";
import { build } from "vite";

export type Seeder = typeof import("../src/testing/seed");

/** The script of the seeder, which the built application doesn't contain. */
export async function buildSeeder(): Promise<string> {
  const result = await build({
    configFile: false,
    publicDir: false,
    logLevel: "warn",
    resolve: { alias: { "@": fileURLToPath(new URL("../src", import.meta.url)) } },
    build: { write: false, minify: false, lib: { entry: "src/testing/seed.ts", formats: ["es"] } },
  });
  const [file] = Array.isArray(result) ? (result[0]?.output ?? []) : "output" in result ? result.output : [];
  if (file?.type !== "chunk") throw new Error("The seeder was not built.");
  return file.code;
}
