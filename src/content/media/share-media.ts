import { isPhoneShell, openShareSheet } from "@/platform/native";
import { isShareCancelled } from "@/platform/share";
import { errorSentence } from "@/shell/error-sentence";
import { assetCacheService } from "./cache/asset-cache-service";

export const ONLY_IN_APP = "این عملیات فقط داخل اپ نصب‌شده روی گوشی کار می‌کند";
const SHARE_FAILED = "اشتراک‌گذاری ناموفق بود";

/** Hands a copy that is named after the caption to the share sheet. Gives what the teacher must be told, if anything. */
export async function shareNamedCopy(assetId: string, caption: string): Promise<string | undefined> {
  if (!isPhoneShell()) return ONLY_IN_APP;
  return share(caption, () => assetCacheService.prepareNamedFileForAction(assetId, caption), SHARE_FAILED);
}

/** The same for a sound or film as it is stored. */
export async function shareStoredFile(assetId: string, title: string): Promise<string | undefined> {
  return share(title, () => assetCacheService.ensureLocalFileForAction(assetId), "فایل محلی پیدا نشد");
}

async function share(
  title: string,
  findFile: () => Promise<string | null>,
  notFound: string,
): Promise<string | undefined> {
  try {
    const file = await findFile();
    if (file === null) return notFound;
    await openShareSheet({ title, files: [file] });
    return undefined;
  } catch (error) {
    return isShareCancelled(error) ? undefined : errorSentence(error, SHARE_FAILED);
  }
}
