import { withLock } from "@/platform/locks";
import { db } from "@/store/core/db";
import { now } from "@/store/core/ids";
import type { AppSettings } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { SHORT_TIMEOUT } from "./backend-errors";
import { backendRequest } from "./backend-request";
import { shareRunning } from "./share-running";

type DevicePlatform = "android" | "ios" | "web" | "unknown";

/** Settings of an earlier version, in which the teacher entered a language-model key of her own. */
const LEGACY_AI_CREDENTIALS = { aiApiKey: undefined, aiProvider: undefined };
const FIRST_VERSION = "1.0.0";

const settings = repositories.appSettings;

/** This device's registration with the server. No operation ever rejects. */
export const deviceService = {
  /** The stored device token, without asking the server for one. */
  async getToken(): Promise<string | null> {
    const row = await settings.getSettings().catch(() => null);
    return row?.deviceToken ?? null;
  },

  /** The stored token or that of a registration, which callers at the same moment share. */
  async ensureRegistered(): Promise<string | null> {
    return (await deviceService.getToken()) ?? registerOnce();
  },

  /**
   * Where the answer to another number's code got lost, this device may be in that account, and her backups would go
   * there. Until she signs in again it becomes a new one.
   */
  async leaveUnknownAccount(): Promise<void> {
    const isUnknown = async () => (await settings.getSettings().catch(() => null))?.phone === "";
    if (!(await isUnknown())) return;
    // Another tab may still wait for the answer.
    await withIdentityLock(async () => {
      const nobody = { phone: undefined, deviceId: undefined, deviceToken: undefined };
      if (await isUnknown()) await settings.patch(nobody).catch(() => undefined);
    });
  },

  fireAndForgetRegister(): void {
    void deviceService.ensureRegistered();
  },

  /** Makes a new device of this one, whatever it was before. */
  async register(): Promise<string | null> {
    try {
      const row = await deviceService.ensureSettingsRecord();
      if (!row) return null;
      const teacherName = await deviceService.currentTeacherName();
      const { deviceId, token } = await backendRequest({
        method: "POST",
        path: "/device/register",
        body: {
          platform: deviceService.detectPlatform(),
          appVersion: row.appVersion ?? FIRST_VERSION,
          ...(teacherName && { teacherName }),
        },
        timeoutMs: SHORT_TIMEOUT,
        answer: () => import("./device-answers").then((answers) => answers.registration),
      });
      await settings.update({ id: row.id, deviceId, deviceToken: token });
      return token;
    } catch {
      return null;
    }
  },

  /**
   * The token that follows one the server refuses: a device that it no longer knows becomes a new one. Null where a
   * phone is bound, for that device was signed out, and only its teacher signs it in again.
   */
  async replaceToken(refused: string): Promise<string | null> {
    const mayRegister = await db
      .transaction("rw", db.appSettings, async () => {
        const row = await settings.getSettings();
        if (!row || row.phone) return false;
        // Another call or tab may have got a new one meanwhile.
        if (row.deviceToken === refused) {
          await settings.patch({ deviceId: undefined, deviceToken: undefined });
        }
        return true;
      })
      .catch(() => false);
    return mayRegister ? deviceService.ensureRegistered() : null;
  },

  ensureSettingsRecord(): Promise<AppSettings | null> {
    return settings.ensureSettings({ appVersion: FIRST_VERSION }).catch(() => null);
  },

  async currentTeacherName(): Promise<string | null> {
    const teacher = await repositories.teacher.getCurrent().catch(() => null);
    return teacher?.fullName?.trim() || null;
  },

  async syncTeacherName(name: string): Promise<void> {
    await sendTeacherName(name);
  },

  /** Sends the stored teacher's name once for each installation. */
  async backfillTeacherNameOnce(): Promise<void> {
    try {
      const row = await settings.getSettings();
      if (!row || row.teacherNameSyncedAt) return;
      const name = await deviceService.currentTeacherName();
      if (!name || !(await sendTeacherName(name))) return;
      await settings.patch({ teacherNameSyncedAt: now() });
    } catch {
      // The next start tries again.
    }
  },

  async clearLegacyAiCredentials(): Promise<void> {
    try {
      const row = await settings.getSettings();
      if (!row || !Object.keys(LEGACY_AI_CREDENTIALS).some((field) => Reflect.get(row, field))) return;
      await settings.update({ id: row.id, ...LEGACY_AI_CREDENTIALS });
    } catch {
      // The next start tries again.
    }
  },

  detectPlatform(): DevicePlatform {
    if (typeof navigator === "undefined") return "unknown";
    if (/android/i.test(navigator.userAgent)) return "android";
    return /iphone|ipad/i.test(navigator.userAgent) ? "ios" : "web";
  },
};

/** For whatever changes which device this is, or whose: one tab at a time. */
export function withIdentityLock<Result>(task: () => Promise<Result>): Promise<Result> {
  return withLock("dorvik-registration", task);
}

/** Two tabs at a first start must not make two devices: the second finds the first one's token. */
const registerOnce = shareRunning(() =>
  withIdentityLock(async () => (await deviceService.getToken()) ?? (await deviceService.register())),
);

async function sendTeacherName(teacherName: string): Promise<boolean> {
  const token = await deviceService.ensureRegistered();
  if (!token) return false;
  const call = { method: "POST", path: "/account/teacher-name", token, timeoutMs: SHORT_TIMEOUT } as const;
  return backendRequest({ ...call, body: { teacherName } }).then(
    () => true,
    () => false,
  );
}
