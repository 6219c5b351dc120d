import { cp, mkdtemp, readdir, readFile, rm, writeFile } from "node:fs/promises";
import { createServer } from "node:http";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { getRequestListener } from "@hono/node-server";
import { Hono } from "hono";
import { writeServiceWorker } from "../scripts/vite-worker";
import { Site } from "../server/site/site";

/** Serves one build after the other at one address. */
export class Host {
  address = "";
  /** What breaks off on its way; "/" is everything. */
  broken?: RegExp;
  /** What the server says of its newest version. */
  release: object = { latest: null };
  #site: Site;
  readonly #http = createServer({ keepAliveTimeout: 300_000 }, async (request, response) => {
    if (this.broken?.test(request.url ?? "")) request.socket.resetAndDestroy();
    else await this.#listener(request, response);
  });
  readonly #listener = getRequestListener(
    new Hono()
      .get("/api/v1/app/version", (context) => context.json(this.release))
      .all("/api/*", (context) => context.json({ error: { code: "not_found" } }, 404))
      // Many hosts lead from a document's file to its folder.
      .get("*", (context) =>
        context.req.path.endsWith("/index.html")
          ? context.redirect(context.req.path.slice(0, -"index.html".length))
          : this.#site.answer(context),
      ).fetch,
  );

  constructor(folder: string) {
    this.#site = new Site(folder);
  }

  async open(): Promise<void> {
    await new Promise<void>((resolve) => this.#http.listen(0, resolve));
    const address = this.#http.address();
    if (typeof address !== "object" || !address) throw new Error("The host has no port.");
    this.address = `http://localhost:${address.port}`;
  }

  publish(folder: string): void {
    this.#site = new Site(folder);
  }

  close(): void {
    this.#http.close();
    this.#http.closeAllConnections();
  }
}

/** The build as it would be after a change to every script: all have new names, and its documents are marked "next". */
export async function makeNextBuild(folder: string): Promise<{ folder: string; remove(): Promise<void> }> {
  const next = await mkdtemp(join(tmpdir(), "dorvik-build-"));
  const scripts = (await readdir(join(folder, "assets"))).filter((name) => name.endsWith(".js"));
  const rename = (text: string) =>
    scripts.reduce((renamed, name) => renamed.replaceAll(name, nextName(name)), text);

  await cp(folder, next, { recursive: true });
  for (const path of await readdir(next, { recursive: true })) {
    if (!/\.(js|html)$/.test(path)) continue;
    const text = rename(await readFile(join(next, path), "utf8"));
    await rm(join(next, path));
    await writeFile(join(next, rename(path)), text.replace("<html", '<html data-build="next"'));
  }
  await writeServiceWorker(next);
  return { folder: next, remove: () => rm(next, { recursive: true, force: true }) };
}

const nextName = (name: string) => name.replace(/\.js$/, ".next.js");
