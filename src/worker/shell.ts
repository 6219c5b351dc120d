import { SHELL_CACHE_PREFIX } from "./cache-names";
import { fitsBuild, isExpectedType, isStaticPath } from "./rules";

export interface ShellBuild {
  /** Another one exactly when one of the files has changed. */
  id: string;
  files: readonly { url: string; revision: string }[];
}

/** Stands among a shell's files once all of them are there. */
const WHOLE = "/.whole";

/** The files of one build in the browser's keeping, beside what other builds have left there. */
export class Shell {
  readonly #name: string;
  readonly #paths: ReadonlySet<string>;
  #filling?: Promise<void>;

  constructor({ id, files }: ShellBuild) {
    this.#name = SHELL_CACHE_PREFIX + id;
    this.#paths = new Set(files.map(({ url }) => url));
  }

  isWhole(): Promise<boolean> {
    return isWhole(this.#name);
  }

  /** The shells of other builds, the newest first: the browser lists them in the order in which they were made. */
  async others(): Promise<string[]> {
    const names = await caches.keys().catch(() => []);
    return names.filter((name) => name.startsWith(SHELL_CACHE_PREFIX) && name !== this.#name).reverse();
  }

  async *#all() {
    yield this.#name;
    yield* await this.others();
  }

  /** A file from whichever shell holds it, this one first. */
  async find(url: string): Promise<Response | undefined> {
    for await (const name of this.#all()) {
      const found = await findIn(name, url);
      if (found) return found;
    }
  }

  /**
   * The shell that documents come from: this one once it is whole, until then the newest other one that is.
   * A document of a half-filled shell asks for scripts that nobody may hold.
   */
  async documents() {
    for await (const name of this.#all())
      if (await isWhole(name))
        return { isOlder: name !== this.#name, find: (path: string) => findIn(name, path) };
  }

  /** Keeps a file, unless the server has sent something else than its address says. */
  async keep(url: string, response: Response): Promise<void> {
    const { pathname } = new URL(url, location.origin);
    if (!response.ok || !isExpectedType(pathname, response.headers.get("Content-Type")))
      throw new Error(`${url} is not to be had.`);
    const cache = await caches.open(this.#name);
    await cache.put(url, response.redirected ? rebuilt(response) : response);
  }

  /** Fetches what is missing. A call while a fill runs joins it; a file that can't be had is left to the next one. */
  fill(sideBySide: number, beforeFetch = async () => {}): Promise<void> {
    this.#filling ??= this.#fill(sideBySide, beforeFetch).finally(() => {
      this.#filling = undefined;
    });
    return this.#filling;
  }

  async #fill(sideBySide: number, beforeFetch: () => Promise<void>): Promise<void> {
    if (await this.isWhole()) return;
    const missing = await this.#missing();
    const work = async () => {
      for (let url = missing.shift(); url !== undefined; url = missing.shift())
        await this.#add(url, beforeFetch).catch(() => {});
    };
    await Promise.all(Array.from({ length: sideBySide }, work));
    if ((await this.#missing()).length > 0) return;
    const cache = await caches.open(this.#name);
    await cache.put(WHOLE, new Response());
  }

  async #missing(): Promise<string[]> {
    const cache = await caches.open(this.#name);
    const held = new Set((await cache.keys()).map(({ url }) => url));
    return [...this.#paths]
      .map((path) => new URL(path, location.origin).href)
      .filter((url) => !held.has(url));
  }

  async #add(url: string, beforeFetch: () => Promise<void>): Promise<void> {
    const path = new URL(url).pathname;
    const isStatic = isStaticPath(path);
    const known = isStatic ? await this.find(url) : undefined;
    if (known) return this.keep(url, known);

    await beforeFetch();
    const response = await fetch(url, { priority: "low", cache: isStatic ? "default" : "no-cache" });
    if (path.endsWith(".html") && !fitsBuild(await response.clone().text(), this.#paths))
      throw new Error(`${url} is of another build.`);
    await this.keep(url, response);
  }
}

async function isWhole(name: string): Promise<boolean> {
  return (await findIn(name, WHOLE)) !== undefined;
}

/** Storage that can't be read holds nothing: the network may still have the answer. */
function findIn(cacheName: string, url: string): Promise<Response | undefined> {
  return caches.match(url, { cacheName, ignoreVary: true }).catch(() => undefined);
}

/** Browsers refuse to open a page from a response that remembers a redirect. */
function rebuilt({ body, status, statusText, headers }: Response): Response {
  return new Response(body, { status, statusText, headers });
}
