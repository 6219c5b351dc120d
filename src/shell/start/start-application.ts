import { pageIsIdle } from "@/platform/idle";
import { holdInstallPrompt } from "@/platform/install-prompt";
import { addressOf } from "@/shell/addresses";
import {
  ensureActiveClassroomHydrated,
  getActiveClassroomId,
  getActiveClassroomSnapshot,
} from "@/shell/classroom/active-classroom";
import { applyDeviceCarry } from "@/shell/device/device-carry";
import { listenForDeviceWipe } from "@/shell/device/device-channel";
import { applyFontScale } from "@/shell/look/font-scale";
import { applyLook } from "@/shell/look/look";
import { keepSystemBarColor } from "@/shell/look/system-bar";
import { applyTheme, followThemeOfOtherTabs, showTheme } from "@/shell/look/theme";
import { installGlobalCrashHandlers } from "@/shell/server/crash-report-service";
import { registerServiceWorker } from "@/shell/update/register-service-worker";
import type { AppSettings } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { seedDefaultData } from "@/store/seeding/seed-default-data";
import { readAccountAhead } from "@/sync/account/use-sync-account-state";
import { loadAppSyncState } from "@/sync/engine/app-sync";
import { readHomeAhead } from "@/teaching/home/use-home-today";
import { ignoreHeldKey, ignoreStrayTaps } from "./stray-taps";

/**
 * Once for each page load. Ends when the first page may be shown, and never rejects: a failure ends the steps, not
 * the application. What that page doesn't need comes after it.
 */
export async function startApplication(): Promise<void> {
  installGlobalCrashHandlers();
  ignoreStrayTaps();
  ignoreHeldKey();
  holdInstallPrompt();
  registerServiceWorker();
  await applyDeviceCarry();
  listenForDeviceWipe();

  // Waited for whatever else fails: without it, changes of a withdrawn account would go nowhere.
  const syncState = loadAppSyncState().catch(() => false);
  ensureActiveClassroomHydrated();
  const firstPage = readFirstPage().catch(() => undefined);
  try {
    const [settings] = await Promise.all([showAppearance(), seedDefaultData()]);
    void finishStart(settings);
  } catch (error) {
    complain(error);
  }
  await Promise.all([syncState, firstPage]);
}

/** Nearly every page is about the active classroom, and most starts lead to its day: known beforehand, it is drawn whole. */
async function readFirstPage(): Promise<void> {
  await Promise.all([getActiveClassroomId(), readAccountAhead()]);
  const { classroom } = getActiveClassroomSnapshot();
  const address = addressOf(location.pathname);
  if (classroom && (address === "/home" || address === "/")) await readHomeAhead(classroom);
}

async function showAppearance(): Promise<AppSettings | null> {
  const settings = await repositories.appSettings.getSettings();
  applyTheme(settings?.theme ?? "system", showTheme);
  followThemeOfOtherTabs();
  applyFontScale(settings?.fontScale);
  applyLook(settings?.look);
  keepSystemBarColor();
  return settings;
}

async function finishStart(settings: AppSettings | null): Promise<void> {
  try {
    await pageIsIdle();
    const { doBackgroundWork } = await import("./background-work");
    await doBackgroundWork(settings);
  } catch (error) {
    complain(error);
  }
}

function complain(error: unknown): void {
  console.error("App initialization failed", error);
}
