import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { writeServiceWorker } from "./vite-worker";

test("the worker names every file, and its build has another id exactly when one of them has changed", async () => {
  const folder = mkdtempSync(join(tmpdir(), "dorvik-worker-"));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  mkdirSync(join(folder, "students"));
  const buildWith = async (path: string, text: string) => {
    writeFileSync(join(folder, path), text);
    await writeServiceWorker(folder);
    const worker = readFileSync(join(folder, "sw.js"), "utf8");
    const [, id] = /id:\s*["'`]([0-9a-f]{12})["'`]/.exec(worker) ?? [];
    const paths = [...worker.matchAll(/url:\s*["'`](.*?)["'`]/g)].map(([, url]) => url);
    return { id, paths };
  };

  writeFileSync(join(folder, "index.html"), "1");
  const first = await buildWith("students/index.html", "1");
  expect(first).toEqual({ id: expect.any(String), paths: ["/index.html", "/students/index.html"] });
  expect(await buildWith("404.html", "1")).toEqual(first);
  expect(await buildWith(".fingerprint", "1")).toEqual(first);
  const changed = await buildWith("students/index.html", "2");
  expect(changed.paths).toEqual(first.paths);
  expect(changed.id).not.toBe(first.id);
});
