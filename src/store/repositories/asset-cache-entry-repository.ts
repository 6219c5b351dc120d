import { db } from "@/store/core/db";
import { createBaseEntity, isLive } from "@/store/core/ids";
import type { AssetCacheEntry, AssetCacheStatus } from "@/store/core/records";
import { addUntracked } from "@/store/core/stamped-writes";
import { BaseDexieRepository, liveRows } from "./base-repository";

type AssetCacheEntryInput = Pick<AssetCacheEntry, "hash" | "assetId" | "type" | "totalBytes" | "scheduling">;
type AssetCacheEntryPatch = { id: string } & Partial<
  Pick<
    AssetCacheEntry,
    "status" | "localPath" | "bytesDownloaded" | "totalBytes" | "lastAccessedAt" | "lastError"
  >
>;

/** The state of the local copy of each media file. */
export class DexieAssetCacheEntryRepository extends BaseDexieRepository<AssetCacheEntry> {
  constructor() {
    super(db.assetCacheEntries, "AssetCacheEntry");
  }

  async create(input: AssetCacheEntryInput): Promise<AssetCacheEntry> {
    const { hash, assetId, type, totalBytes, scheduling } = input;
    const base = createBaseEntity();
    const row: AssetCacheEntry = {
      ...base,
      hash,
      assetId,
      type,
      status: "pending",
      localPath: null,
      bytesDownloaded: 0,
      totalBytes,
      scheduling,
      lastAccessedAt: base.createdAt,
      lastError: null,
    };
    return addUntracked(this.table, row);
  }

  /** The row of the file, a new one where it has none. Two tabs may ask for it at once. */
  getOrCreate(input: AssetCacheEntryInput): Promise<AssetCacheEntry> {
    return this.table.db.transaction(
      "rw",
      this.table,
      async () => (await this.getByHash(input.hash)) ?? this.create(input),
    );
  }

  /** A field given as `undefined` is kept, one given as null is written. */
  override update({ id, ...changes }: AssetCacheEntryPatch): Promise<AssetCacheEntry> {
    const given = Object.fromEntries(Object.entries(changes).filter(([, value]) => value !== undefined));
    return this.updateLive(id, (row) => ({ ...row, ...given }));
  }

  async getByHash(hash: string): Promise<AssetCacheEntry | null> {
    const row = await this.table.get({ hash });
    return row && isLive(row) ? row : null;
  }

  getByStatus(status: AssetCacheStatus): Promise<AssetCacheEntry[]> {
    return liveRows(this.table.where("status").equals(status));
  }

  protected override notFoundMessage(id: string): string {
    return `AssetCacheEntry با id=${id} پیدا نشد`;
  }
}
