import { type AuthResult, authService } from "@/shell/server/auth-service";
import type { BoundPhone, SentCode } from "@/shell/server/device-answers";
import { deviceService } from "@/shell/server/device-service";
import { patchSyncStatus } from "@/shell/status/sync-status";
import { requestAppSyncRound } from "../../engine/app-sync";

type ReloginResult<Data> = AuthResult<Data> | { ok: false; error: "phone_missing" };

/** Signs a device in again with the number that is bound to it. */
export const reloginService = {
  async phone(): Promise<string | undefined> {
    return (await authService.connectedPhone())?.trim() || undefined;
  },

  async requestCode(): Promise<ReloginResult<SentCode>> {
    const phone = await reloginService.phone();
    return phone ? requestSignInCode(phone) : { ok: false, error: "phone_missing" };
  },

  async verify(code: string): Promise<ReloginResult<BoundPhone>> {
    const phone = await reloginService.phone();
    if (!phone) return { ok: false, error: "phone_missing" };
    const result = await authService.verifyCode(phone, code.trim());
    if (result.ok) {
      patchSyncStatus({ phase: "off", reason: null });
      void requestAppSyncRound("foreground").catch(() => undefined);
    }
    return result;
  },
};

/** A device that was signed out becomes a new one first: whoever asks for a code is there to sign in. */
export async function requestSignInCode(phone: string): Promise<AuthResult<SentCode>> {
  const hadToken = (await deviceService.getToken()) !== null;
  const result = await authService.requestCode(phone);
  if (result.ok || result.error !== "not_registered" || !hadToken) return result;
  // The server no longer knows this device.
  return (await reRegisterDevice()) ? authService.requestCode(phone) : { ok: false, error: "offline" };
}

/** The old identity stays until the new one is there. */
export async function reRegisterDevice(): Promise<boolean> {
  return (await deviceService.register()) !== null;
}
