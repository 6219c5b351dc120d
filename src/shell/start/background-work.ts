import { pageIsIdle, whenIdle } from "@/platform/idle";
import { keepStorage } from "@/platform/keep-storage";
import {
  ensureActiveClassroomHydrated,
  getActiveClassroomSnapshot,
  subscribeActiveClassroom,
} from "@/shell/classroom/active-classroom";
import { removeSharedCopies } from "@/shell/output/deliver-output-file";
import { crashReportService } from "@/shell/server/crash-report-service";
import { deviceService } from "@/shell/server/device-service";
import { getInstalledVersion } from "@/shell/server/installed-version";
import type { AppSettings } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { cloudBackupService } from "@/sync/backup/cloud-backup-service";
import { startAppSyncEngine } from "@/sync/engine/app-sync";

/** What every start does besides showing a page. Nothing of the last part is waited for, and each deals with its own failures. */
export async function doBackgroundWork(settings: AppSettings | null): Promise<void> {
  await rememberInstalledVersion(settings).catch(() => undefined);
  await deviceService.clearLegacyAiCredentials();
  await deviceService.leaveUnknownAccount();

  deviceService.fireAndForgetRegister();
  void deviceService.backfillTeacherNameOnce();
  void cloudBackupService.maybeRunAuto();
  void crashReportService.flush();
  void removeSharedCopies();
  startAppSyncEngine().catch(() => undefined);
  whenIdle(checkProgress).catch(() => undefined);
  whenIdle(followSchools).catch(() => undefined);
  keepFirstClassroom().catch(() => undefined);
}

/** A new teacher's browser is asked only once there is something to keep. */
async function keepFirstClassroom(): Promise<void> {
  ensureActiveClassroomHydrated();
  await new Promise<void>((resolve) => {
    const look = () => {
      if (getActiveClassroomSnapshot().classrooms.length === 0) return;
      stop();
      resolve();
    };
    const stop = subscribeActiveClassroom(look);
    look();
  });
  await pageIsIdle();
  await keepStorage();
}

async function checkProgress(): Promise<void> {
  const { teachingService } = await import("@/lessons/teaching-service");
  await teachingService.runDailyProgressCheck();
}

async function followSchools(): Promise<void> {
  const { registerInboxOfSchools } = await import("@/school/screens/register-inbox");
  registerInboxOfSchools();
}

async function rememberInstalledVersion(settings: AppSettings | null): Promise<void> {
  const { name } = await getInstalledVersion();
  if (!settings || !name || settings.appVersion === name) return;
  await repositories.appSettings.patch({ appVersion: name });
}
