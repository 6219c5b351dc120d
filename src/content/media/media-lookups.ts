import { currentTime } from "@/platform/clock";
import { createListeners } from "@/platform/listeners";
import type { MediaRef } from "@/store/core/records";
import type { AssetRegistryEntry } from "@/store/repositories/asset-registry";
import { repositories } from "@/store/repositories/repositories";
import { assetCacheService } from "./cache/asset-cache-service";
import type { ResolvedMediaSource } from "./cache/media-source";

export interface Attachment {
  /** A list may name the same file twice. */
  key: string;
  item: MediaRef;
}

export interface ReadyMedia {
  status: "ready";
  asset: AssetRegistryEntry;
  source: ResolvedMediaSource;
  /** It has failed to load or play. */
  isBroken: boolean;
}

export type MediaLookup =
  | { status: "loading"; isRetry: boolean }
  | { status: "missing" }
  | { status: "unavailable"; asset?: AssetRegistryEntry }
  | ReadyMedia;

/** Where a gallery's files are. What is shown stays as it is for as long as the gallery names it. */
export class MediaLookups {
  #attachments: readonly Attachment[] = [];
  #found: ReadonlyMap<string, MediaLookup> = new Map();
  readonly #listeners = createListeners();

  readonly subscribe = this.#listeners.add;
  readonly getSnapshot = () => this.#found;

  show(attachments: readonly Attachment[]): void {
    this.#attachments = attachments;
    const keys = new Set(attachments.map(({ key }) => key));
    for (const [key, lookup] of this.#found) if (!keys.has(key)) release(lookup);
    this.#replace([...this.#found].filter(([key]) => keys.has(key)));
    void this.#lookUp(attachments.filter(({ key }) => !this.#found.has(key)));
  }

  close(): void {
    this.show([]);
  }

  /** Leaves alone what the class is looking at or listening to. */
  networkReturned(): void {
    void this.#lookUp(
      this.#attachments.filter(({ key }) => {
        const lookup = this.#found.get(key);
        return lookup?.status !== "ready" || lookup.isBroken;
      }),
    );
  }

  retry(key: string): void {
    void this.#lookUp(
      this.#attachments.filter((attachment) => attachment.key === key),
      true,
    );
  }

  /** A stored copy that can't be shown is fetched again the next time. */
  reportBroken(key: string, isLocal: boolean): void {
    const lookup = this.#found.get(key);
    if (lookup?.status !== "ready") return;
    if (!lookup.isBroken) this.#replace([...this.#found, [key, { ...lookup, isBroken: true }]]);
    if (isLocal) assetCacheService.markBroken(lookup.asset.id).catch(() => undefined);
  }

  async #lookUp(attachments: readonly Attachment[], isRetry = false): Promise<void> {
    if (attachments.length === 0) return;
    const waiting: MediaLookup = { status: "loading", isRetry };
    for (const { key } of attachments) release(this.#found.get(key));
    this.#replace([...this.#found, ...attachments.map(({ key }) => [key, waiting] as const)]);

    const answers = await Promise.all(
      attachments.map(async ({ key, item }) => {
        const lookup = await findMedia(item.assetId);
        if (lookup) return [[key, lookup] as const];
        // The other tiles don't wait for a newer catalogue.
        void findInNewCatalogue(item.assetId).then((late) => this.#settle([[key, late]], waiting));
        return [];
      }),
    );
    this.#settle(answers.flat(), waiting);
  }

  /** An answer that comes after a newer question, or after the gallery has gone, isn't shown. */
  #settle(answers: readonly (readonly [string, MediaLookup])[], waiting: MediaLookup): void {
    const isAwaited = ([key]: readonly [string, MediaLookup]) => this.#found.get(key) === waiting;
    for (const answer of answers) if (!isAwaited(answer)) release(answer[1]);
    this.#replace([...this.#found, ...answers.filter(isAwaited)]);
  }

  #replace(entries: Iterable<readonly [string, MediaLookup]>): void {
    this.#found = new Map(entries);
    this.#listeners.tell();
  }
}

function release(lookup: MediaLookup | undefined): void {
  if (lookup?.status === "ready") assetCacheService.releaseSource(lookup.source);
}

/** Undefined for a file that the catalogue doesn't know. */
async function findMedia(assetId: string): Promise<MediaLookup | undefined> {
  let asset: AssetRegistryEntry | null | undefined;
  try {
    asset = await repositories.assetRegistry.getById(assetId);
    if (!asset) return undefined;
    const source = await assetCacheService.ensureCached(assetId, "lazy");
    if (source) return { status: "ready", asset, source, isBroken: false };
  } catch {
    // Shown like a file that can't be had.
  }
  return { status: "unavailable", asset: asset ?? undefined };
}

/** The file may have been published after the catalogue was read. */
async function findInNewCatalogue(assetId: string): Promise<MediaLookup> {
  try {
    await renewCatalogue();
  } catch {
    return { status: "unavailable" };
  }
  return (await findMedia(assetId)) ?? { status: "missing" };
}

const FRESH_MS = 60_000;
let renewedAt = Number.NEGATIVE_INFINITY;
let renewal: Promise<void> | undefined;

function renewCatalogue(): Promise<void> {
  if (!renewal && Math.abs(currentTime().getTime() - renewedAt) < FRESH_MS) return Promise.resolve();
  renewal ??= repositories.assetRegistry
    .refreshFromNetwork()
    .then(() => {
      renewedAt = currentTime().getTime();
    })
    .finally(() => {
      renewal = undefined;
    });
  return renewal;
}
