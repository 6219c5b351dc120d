import { holdInstallPrompt } from "@/platform/install-prompt";
import { applyFontScale } from "@/shell/look/font-scale";
import { applyLook } from "@/shell/look/look";
import { applyTheme, showTheme } from "@/shell/look/theme";
import { removeSharedCopies } from "@/shell/output/deliver-output-file";
import { crashReportService, installGlobalCrashHandlers } from "@/shell/server/crash-report-service";
import { deviceService } from "@/shell/server/device-service";
import { getInstalledVersion } from "@/shell/server/installed-version";
import { registerServiceWorker } from "@/shell/update/register-service-worker";
import type { AppSettings } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { cloudBackupService } from "@/sync/backup/cloud-backup-service";
import { loadAppSyncState, startAppSyncEngine } from "@/sync/engine/app-sync";

/** Once for each page load, in an order in which every step may rely on those before it. A failure ends the steps, never the application. */
export async function startApplication(): Promise<void> {
  installGlobalCrashHandlers();
  holdInstallPrompt();
  registerServiceWorker();
  try {
    await loadAppSyncState().catch(() => false);
    const settings = await repositories.appSettings.getSettings();
    applyTheme(settings?.theme ?? "system", showTheme);
    applyFontScale(settings?.fontScale);
    applyLook(settings?.look);
    await rememberInstalledVersion(settings).catch(() => undefined);
    await deviceService.clearLegacyAiCredentials();
    startBackgroundWork();
  } catch (error) {
    console.error("App initialization failed", error);
  }
}

async function rememberInstalledVersion(settings: AppSettings | null): Promise<void> {
  const { name } = await getInstalledVersion();
  if (!settings || !name || settings.appVersion === name) return;
  await repositories.appSettings.update({ id: settings.id, appVersion: name });
}

/** Nothing here is waited for, and each deals with its own failures. */
function startBackgroundWork(): void {
  deviceService.fireAndForgetRegister();
  void deviceService.backfillTeacherNameOnce();
  void cloudBackupService.maybeRunAuto();
  void crashReportService.flush();
  void removeSharedCopies();
  startAppSyncEngine().catch(() => undefined);
}
