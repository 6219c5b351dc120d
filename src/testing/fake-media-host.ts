import { onTestFinished, vi } from "vitest";
import type { AssetRegistryEntry } from "@/store/repositories/asset-registry";
import { repositories } from "@/store/repositories/repositories";

type Answer = (request: Request) => Response | Promise<Response>;

class FakeMediaHost {
  /** The path of every file that was asked for, with its range: "/assets/a.mp4 bytes=0-9". */
  readonly calls: string[] = [];
  /** Every request fails, as without a way to the host. */
  isDown = false;
  readonly #assets: AssetRegistryEntry[] = [];
  readonly #answers = new Map<string, Answer>();

  /** Adds a file to the catalogue. External ones lie on this host, too. */
  publish(
    id: string,
    { content = id, ...fields }: Partial<AssetRegistryEntry> & { content?: BlobPart } = {},
  ): AssetRegistryEntry {
    const body = new Blob([content]);
    const asset: AssetRegistryEntry = {
      id,
      hash: id.replaceAll(".", "-"),
      type: "image",
      storageKey: `assets/${id}`,
      mimeType: "",
      sizeBytes: body.size,
      tags: [],
      grades: [3],
      subjects: [],
      ...fields,
    };
    this.#assets.push(asset);
    const address = asset.externalUrl ?? `https://media/${asset.storageKey}`;
    if (URL.canParse(address)) this.answer(new URL(address).pathname, (request) => sendFile(request, body));
    return asset;
  }

  answer(path: string, answer: Answer): void {
    this.#answers.set(path, answer);
  }

  async take(request: Request): Promise<Response | undefined> {
    const path = new URL(request.url).pathname;
    if (this.isDown && (path === "/registry.json" || this.#answers.has(path))) {
      throw new TypeError("Failed to fetch");
    }
    if (path === "/registry.json") return Response.json({ formatVersion: 1, assets: this.#assets });
    const answer = this.#answers.get(path);
    if (!answer) return undefined;
    const range = request.headers.get("Range");
    this.calls.push(range ? `${path} ${range}` : path);
    return answer(request);
  }
}

/** Answers a range as media hosts do. */
export async function sendFile(request: Request, file: Blob): Promise<Response> {
  const [, from, to] = /^bytes=(\d+)-(\d*)$/.exec(request.headers.get("Range") ?? "") ?? [];
  if (from === undefined) return new Response(file);
  const end = to ? Math.min(Number(to), file.size - 1) : file.size - 1;
  const part = file.slice(Number(from), end + 1);
  return new Response(part, {
    status: 206,
    headers: {
      "Content-Range": `bytes ${from}-${end}/${file.size}`,
      "Content-Length": String(part.size),
    },
  });
}

/** Serves the catalogue and the files published on it until the test ends. Other requests go their way. */
export function installMediaHost(): FakeMediaHost {
  const host = new FakeMediaHost();
  const send = window.fetch.bind(window);
  const fetch = vi.spyOn(window, "fetch").mockImplementation(async (input, init) => {
    const request = new Request(input, init);
    return (await host.take(request)) ?? send(input, init);
  });
  const forgetCatalogue = () => {
    localStorage.removeItem("dorvik:asset-registry-cache");
    repositories.assetRegistry.invalidateCache();
  };
  forgetCatalogue();
  onTestFinished(() => {
    fetch.mockRestore();
    forgetCatalogue();
  });
  return host;
}
