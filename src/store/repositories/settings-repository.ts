import { db } from "@/store/core/db";
import { createBaseEntity } from "@/store/core/ids";
import type { AppSettings } from "@/store/core/records";
import { CONTENT_SEED_VERSION, freshInstallMigrationFlags } from "@/store/core/schema";
import { addUntracked } from "@/store/core/stamped-writes";
import { SingleRowRepository } from "./base-repository";

type SettingsInput = {
  [Field in
    | "theme"
    | "onboardingCompleted"
    | "activeClassroomId"
    | "notificationsEnabled"
    | "lastBackupAt"
    | "appVersion"
    | "aiSensitiveDataConsent"
    | "progressAlertsEnabled"
    | "examAlertsEnabled"
    | "fontScale"
    | "contentSeedVersion"]?: AppSettings[Field] | null;
};

/** The one settings row of this device. It is written plainly: read-only mode and archived classrooms never block it. */
export class DexieAppSettingsRepository extends SingleRowRepository<AppSettings> {
  constructor() {
    super(db.appSettings, "AppSettings");
  }

  /** Adds a row whatever is there. Who needs the settings to exist calls `ensureSettings`. */
  async create(input: SettingsInput): Promise<AppSettings> {
    const base = createBaseEntity();
    const row: AppSettings = {
      ...base,
      theme: input.theme ?? "system",
      onboardingCompleted: input.onboardingCompleted ?? false,
      ...(input.activeClassroomId && { activeClassroomId: input.activeClassroomId }),
      notificationsEnabled: input.notificationsEnabled ?? true,
      ...(input.lastBackupAt && { lastBackupAt: input.lastBackupAt }),
      ...(input.appVersion && { appVersion: input.appVersion }),
      aiSensitiveDataConsent: input.aiSensitiveDataConsent ?? false,
      progressAlertsEnabled: input.progressAlertsEnabled ?? true,
      examAlertsEnabled: input.examAlertsEnabled ?? true,
      fontScale: input.fontScale ?? 1,
      contentSeedVersion: input.contentSeedVersion ?? CONTENT_SEED_VERSION,
      ...freshInstallMigrationFlags(base.createdAt),
    };
    return addUntracked(this.table, row);
  }

  /** The settings row, made from the input only when there is none: two tabs at a first start must not make two. */
  ensureSettings(input: SettingsInput = {}): Promise<AppSettings> {
    return db.transaction("rw", this.table, async () => (await this.getSettings()) ?? this.create(input));
  }

  async getSettings(): Promise<AppSettings | null> {
    return (await this.getAll())[0] ?? null;
  }

  /** The active classroom stands in two tables: both change together or not at all. */
  inActiveClassroomTransaction<R>(work: () => PromiseLike<R>): Promise<R> {
    return db.transaction("rw", db.appSettings, db.classrooms, work);
  }
}
