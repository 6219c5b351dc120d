import { isPhoneShell } from "@/platform/native";
import { SystemBarColor } from "@/platform/native-modules";
import { browserStorage } from "@/platform/storage";
import {
  applyFontScale,
  FONT_SCALE_OPTIONS,
  type FontScale,
  normalizeFontScale,
} from "@/shell/look/font-scale";
import { repositories } from "@/store/repositories/repositories";

const ANSWERED_KEY = "dorvik-font-scale-offer-answered";

const settings = repositories.appSettings;

/** A larger text size for a teacher who has set one on her phone, unless she was asked before. Rejects when that can't be learned. */
export async function findFontScaleOffer(): Promise<FontScale | undefined> {
  if (!isPhoneShell() || browserStorage.readOrThrow(ANSWERED_KEY) === "1") return undefined;
  const { scale } = await SystemBarColor.getFontScale();
  if (!(typeof scale === "number" && scale > 1)) return undefined;
  const offered = FONT_SCALE_OPTIONS.find((option) => option >= scale) ?? 1.3;
  const current = normalizeFontScale((await settings.getSettings())?.fontScale);
  return current < offered ? offered : undefined;
}

export async function acceptFontScale(scale: FontScale): Promise<void> {
  applyFontScale(scale);
  noteFontScaleAnswered();
  try {
    await settings.patch({ fontScale: scale });
  } catch {
    // The size holds until the next start, and the settings page offers it again.
  }
}

export function noteFontScaleAnswered(): void {
  browserStorage.write(ANSWERED_KEY, "1");
}
