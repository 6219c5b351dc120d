import type { AppSettings, Look, Theme } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";

/** What the settings page reads and stores. Showing a choice on the page is the caller's part. */
export const settingsService = {
  getSettings(): Promise<AppSettings | null> {
    return repositories.appSettings.getSettings();
  },
  updateTheme: (theme: Theme) => store({ theme }),
  updateLook: (look: Look) => store({ look }),
  updateFontScale: (fontScale: number) => store({ fontScale }),
};

async function store(fields: Partial<Pick<AppSettings, "theme" | "look" | "fontScale">>): Promise<void> {
  const settings = await repositories.appSettings.getSettings();
  if (settings) await repositories.appSettings.update({ id: settings.id, ...fields });
}
