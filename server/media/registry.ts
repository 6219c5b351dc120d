import { chmodSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { z } from "zod";
import type { AssetRegistryEntry } from "@/store/repositories/asset-registry";

export const mediaFolderOf = (dataDir: string) => join(dataDir, "media");
const registryOf = (folder: string) => join(folder, "registry.json");

const registry = z.looseObject({
  formatVersion: z.number(),
  assets: z.array(
    z.looseObject({
      id: z.string(),
      hash: z.string(),
      type: z.enum(["image", "video", "audio", "pdf", "external_video", "external_audio", "interactive"]),
      storageKey: z.string(),
      mimeType: z.string(),
      sizeBytes: z.number(),
      tags: z.array(z.string()),
      grades: z.array(z.number()),
      subjects: z.array(z.string()),
      externalUrl: z.string().optional(),
      description: z.string().optional(),
    }),
  ),
});

/** Where an entry's bytes are: a file of the folder, or something on another host. */
export type Source = Pick<
  AssetRegistryEntry,
  "hash" | "type" | "storageKey" | "mimeType" | "sizeBytes" | "externalUrl"
>;

export interface Publication {
  id: string;
  source: Source;
  /** Left out, these two stay as they were. */
  grades?: number[];
  description?: string;
}

export function readRegistry(folder: string): AssetRegistryEntry[] {
  return registry.parse(JSON.parse(readFileSync(registryOf(folder), "utf8"))).assets;
}

/** Whoever reads meanwhile finds the old list or the new one. */
export function writeRegistry(folder: string, assets: readonly AssetRegistryEntry[]): void {
  const next = `${registryOf(folder)}.${process.pid}`;
  writeFileSync(next, `${JSON.stringify({ formatVersion: 1, assets }, null, 2)}\n`);
  chmodSync(next, 0o644);
  renameSync(next, registryOf(folder));
}

/** An id that is there already keeps its place and gets the new source. */
export function enter(folder: string, publications: readonly Publication[]): void {
  // Nothing waits between reading and writing: of two commands that run side by side, neither loses its entries.
  const assets = new Map(readRegistry(folder).map((asset) => [asset.id, asset]));
  for (const { id, source, grades, description } of publications) {
    const old = assets.get(id);
    assets.set(id, {
      id,
      ...source,
      tags: old?.tags ?? [],
      grades: grades ?? old?.grades ?? [],
      subjects: old?.subjects ?? [],
      description: description ?? old?.description,
    });
  }
  writeRegistry(folder, [...assets.values()]);
}
