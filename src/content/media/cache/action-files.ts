import { phoneFiles } from "@/platform/files";
import { isPhoneShell } from "@/platform/native";
import { repositories } from "@/store/repositories/repositories";
import { isExternalType } from "./media-address";
import { downloadFully, downloadVideoChunks, inAppData } from "./phone-copies";

const NAME_LENGTH = 80;

/** Phone: the file store's own address of a file, for the share sheet and the albums. External files are never fetched for it, and a film that can't be fetched rejects. */
export async function ensureLocalFileForAction(assetId: string): Promise<string | null> {
  const path = await storedPathOf(assetId);
  return path === null ? null : phoneFiles.address(inAppData(path));
}

/** Phone: a copy that is named after the caption, for whoever receives it. A film that can't be fetched rejects. */
export async function prepareNamedFileForAction(assetId: string, name: string): Promise<string | null> {
  const asset = await repositories.assetRegistry.getById(assetId);
  if (!asset || isExternalType(asset)) return null;
  const path = await storedPathOf(assetId);
  if (path === null) return null;
  const target = inAppData(`share-temp/${fileNameOf(name)}.${path.split(".").pop()}`);
  try {
    // Another file may have had the same caption.
    await phoneFiles.remove(target).catch(() => undefined);
    await phoneFiles.copy(inAppData(path), target);
    return await phoneFiles.address(target);
  } catch {
    return null;
  }
}

async function storedPathOf(assetId: string): Promise<string | null> {
  const asset = isPhoneShell() ? await repositories.assetRegistry.getById(assetId) : null;
  if (!asset) return null;
  if (asset.type === "video") await downloadVideoChunks(asset, "lazy");
  else if (!isExternalType(asset)) await downloadFully(asset, "lazy");
  const row = await repositories.assetCacheEntry.getByHash(asset.hash);
  return row?.localPath ?? null;
}

function fileNameOf(name: string): string {
  const plain = name
    .replace(/[\\/:*?"<>|\p{Cc}]/gu, " ")
    .replace(/\s+/g, " ")
    .trim()
    .slice(0, NAME_LENGTH)
    // Half of an emoji means nothing.
    .replace(/[\ud800-\udbff]$/, "");
  return plain || "file";
}
