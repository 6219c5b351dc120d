import { deviceService } from "@/shell/server/device-service";
import { getInstalledVersion } from "@/shell/server/installed-version";
import { postFromAnyone } from "@/shell/server/post-from-anyone";
import { sanitizeText } from "@/shell/server/sanitize-text";
import { repositories } from "@/store/repositories/repositories";

export type FeedbackKind = "bug" | "suggestion" | "question" | "plan";

export const feedbackService = {
  /** Whether the server has taken it. Never rejects. */
  async submit(kind: FeedbackKind, text: string): Promise<boolean> {
    try {
      const [installed, settings] = await Promise.all([
        getInstalledVersion(),
        repositories.appSettings.getSettings(),
      ]);
      await postFromAnyone("/feedback", {
        kind,
        message: sanitizeText(text.trim(), 2000),
        context: location.pathname.slice(0, 120),
        platform: deviceService.detectPlatform(),
        appVersion: installed.name ?? "",
        deviceId: settings?.deviceId ?? null,
        accountId: null,
      });
      return true;
    } catch {
      return false;
    }
  },
};
