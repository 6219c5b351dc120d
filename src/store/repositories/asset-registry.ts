import { currentTime } from "@/platform/clock";
import { browserStorage } from "@/platform/storage";
import type { AssetType } from "@/store/core/records";
import { TeacherError } from "@/store/core/teacher-error";
import { isNonEmptyText, isRecord } from "@/store/rules/untrusted";

const STORAGE_KEY = "dorvik:asset-registry-cache";
const LOAD_LIMIT_MS = 15_000;
const BACKGROUND_LIMIT_MS = 3_000;
const BACKGROUND_RETRY_MS = 60_000;

const ASSET_TYPES: readonly AssetType[] = [
  "image",
  "video",
  "audio",
  "pdf",
  "external_video",
  "external_audio",
  "interactive",
];

export interface AssetRegistryEntry {
  id: string;
  /** Identity of the file's bytes. */
  hash: string;
  type: AssetType;
  /** The path on the media host; may be empty for the external types. */
  storageKey: string;
  mimeType: string;
  sizeBytes: number;
  tags: string[];
  grades: number[];
  subjects: string[];
  /** An address on another host, or an embed code that begins with "<". */
  externalUrl?: string;
  description?: string;
}

export interface AssetRegistryFile {
  formatVersion: number;
  assets: AssetRegistryEntry[];
}

export function isValidAssetEntry(row: unknown): row is AssetRegistryEntry {
  if (!isRecord(row)) return false;
  const isExternal = row.type === "external_video" || row.type === "external_audio";
  return (
    isNonEmptyText(row.id) &&
    isNonEmptyText(row.hash) &&
    ASSET_TYPES.some((type) => type === row.type) &&
    typeof row.storageKey === "string" &&
    typeof row.mimeType === "string" &&
    Number.isFinite(row.sizeBytes) &&
    Array.isArray(row.tags) &&
    Array.isArray(row.grades) &&
    Array.isArray(row.subjects) &&
    isNonEmptyText(isExternal ? row.externalUrl : row.storageKey)
  );
}

/** Null for a document that cannot be a registry; single bad rows are dropped. */
export function parseAssetRegistry(document: unknown): AssetRegistryFile | null {
  if (!isRecord(document)) return null;
  const { formatVersion, assets: rows } = document;
  if (typeof formatVersion !== "number" || !Array.isArray(rows)) return null;
  const assets = rows
    .map((row: unknown) => (isRecord(row) && row.type === "html" ? { ...row, type: "interactive" } : row))
    .filter(isValidAssetEntry);
  const dropped = rows.length - assets.length;
  if (dropped > 0 && assets.length === 0) return null;
  if (dropped > 0) {
    console.warn(`[AssetRegistry] ${dropped} رکورد نامعتبر در registry.json نادیده گرفته شد`);
  }
  return { formatVersion, assets };
}

/** The catalogue of media files: one remote document, served from its stored copy while the network is away. */
export class AssetRegistry {
  private catalogue: AssetRegistryEntry[] | null = null;
  private firstLoad: Promise<AssetRegistryEntry[]> | null = null;
  private isLoadedOnce = false;
  private isRefreshStarted = false;
  private lastRefreshFailure = Number.NEGATIVE_INFINITY;

  constructor(private readonly address: string) {}

  /** Tells an asset that does not exist from a catalogue that could not be had. */
  get hasLoadedOnce(): boolean {
    return this.isLoadedOnce;
  }

  async load(): Promise<AssetRegistryEntry[]> {
    if (this.catalogue) {
      this.refreshInBackground();
      return this.catalogue;
    }
    this.firstLoad ??= this.loadFirst().finally(() => {
      this.firstLoad = null;
    });
    return this.firstLoad;
  }

  getAll(): Promise<AssetRegistryEntry[]> {
    return this.load();
  }

  async getById(id: string): Promise<AssetRegistryEntry | null> {
    return (await this.load()).find((asset) => asset.id === id) ?? null;
  }

  async getByHash(hash: string): Promise<AssetRegistryEntry | null> {
    return (await this.load()).find((asset) => asset.hash === hash) ?? null;
  }

  async query(wanted: { grade?: number; subjectId?: string; tag?: string }): Promise<AssetRegistryEntry[]> {
    const { grade, subjectId, tag } = wanted;
    return (await this.load()).filter(
      (asset) =>
        (grade === undefined || asset.grades.includes(grade)) &&
        (subjectId === undefined || asset.subjects.includes(subjectId)) &&
        (tag === undefined || asset.tags.includes(tag)),
    );
  }

  invalidateCache(): void {
    this.catalogue = null;
    this.isRefreshStarted = false;
  }

  async refreshFromNetwork(): Promise<AssetRegistryEntry[]> {
    return this.accept(await this.fetchDocument(LOAD_LIMIT_MS));
  }

  private async loadFirst(): Promise<AssetRegistryEntry[]> {
    const stored = parseAssetRegistry(browserStorage.readJson(STORAGE_KEY));
    if (stored) {
      const assets = this.accept(stored);
      this.refreshInBackground();
      return assets;
    }
    const assets = await this.refreshFromNetwork();
    this.isRefreshStarted = true;
    return assets;
  }

  private refreshInBackground(): void {
    const time = currentTime().getTime();
    if (this.isRefreshStarted || time - this.lastRefreshFailure < BACKGROUND_RETRY_MS) return;
    this.isRefreshStarted = true;
    this.fetchDocument(BACKGROUND_LIMIT_MS).then(
      (file) => this.accept(file),
      () => {
        this.lastRefreshFailure = currentTime().getTime();
        this.isRefreshStarted = false;
      },
    );
  }

  private accept({ assets }: AssetRegistryFile): AssetRegistryEntry[] {
    this.catalogue = assets;
    this.isLoadedOnce = true;
    return assets;
  }

  private async fetchDocument(limitMs: number): Promise<AssetRegistryFile> {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const expiry = new Promise<never>((_, reject) => {
      timer = setTimeout(() => reject(new TeacherError("دریافت Asset Registry منقضی شد")), limitMs);
    });
    try {
      const file = await Promise.race([this.download(), expiry]);
      browserStorage.writeJson(STORAGE_KEY, file);
      return file;
    } finally {
      clearTimeout(timer);
    }
  }

  private async download(): Promise<AssetRegistryFile> {
    if (!this.address) {
      throw new TeacherError(
        "آدرس Asset Registry تنظیم نشده — متغیر محیطی NEXT_PUBLIC_ASSET_REGISTRY_URL را تنظیم کن",
      );
    }
    const response = await fetch(this.address, { cache: "no-store" });
    if (!response.ok) throw new TeacherError(`دریافت Asset Registry ناموفق بود (status ${response.status})`);
    const file = parseAssetRegistry(await response.json().catch(() => null));
    if (!file) throw new TeacherError("محتوای Asset Registry نامعتبر است");
    return file;
  }
}
