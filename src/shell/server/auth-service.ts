import { repositories } from "@/store/repositories/repositories";
import { readMobileNumber } from "@/store/rules/mobile-number";
import { asThisDevice } from "./as-this-device";
import { BackendError, NetworkError, SHORT_TIMEOUT } from "./backend-errors";
import { backendRequest } from "./backend-request";
import type { CheckedRequestOptions } from "./create-backend-request";
import type { AccountDevice, BoundPhone, SentCode } from "./device-answers";
import { deviceService, withIdentityLock } from "./device-service";

/** The server's refusals that a screen has a sentence for. */
const REFUSALS = [
  "invalid_phone",
  "invalid_code",
  "otp_invalid",
  "otp_expired",
  "resend_too_soon",
  "phone_rate_limited",
  "ip_rate_limited",
  "too_many_attempts",
  "sms_unavailable",
  "sms_failed",
  "cannot_revoke_current",
  "device_not_found",
] as const;

export type AuthErrorCode = (typeof REFUSALS)[number] | "not_registered" | "offline" | "unknown";

export interface AuthFailure {
  ok: false;
  error: AuthErrorCode;
  message?: string;
  /** In seconds. */
  retryAfter?: number;
  attemptsRemaining?: number;
}

export type AuthResult<Data> = { ok: true; data: Data } | AuthFailure;

/** Signing in with a code sent by SMS, and the devices of the account. No operation ever rejects. */
export const authService = {
  async connectedPhone(): Promise<string | null> {
    const settings = await repositories.appSettings.getSettings().catch(() => null);
    return settings?.phone || null;
  },

  /** Registers this device first when it isn't yet, or when the server no longer knows it. */
  requestCode(phone: string): Promise<AuthResult<SentCode>> {
    const call = {
      method: "POST",
      path: "/auth/otp/request",
      body: { phone },
      answer: () => import("./device-answers").then((answers) => answers.sentCode),
    } as const;
    return ask(deviceService.ensureRegistered(), call, asThisDevice);
  },

  verifyCode(phone: string, code: string): Promise<AuthResult<BoundPhone>> {
    return withIdentityLock(async () => {
      const before = await authService.connectedPhone();
      const isOther = before !== null && before !== readMobileNumber(phone);
      // If the answer gets lost, nobody knows to whose account this device belongs, and `leaveUnknownAccount` follows.
      if (isOther) await storePhone("");
      const result = await ask(deviceService.getToken(), {
        method: "POST",
        path: "/auth/otp/verify",
        body: { phone, code },
        answer: () => import("./device-answers").then((answers) => answers.boundPhone),
      });
      if (result.ok) await storePhone(result.data.phone);
      else if (isOther && result.error !== "offline") await storePhone(before);
      return result;
    });
  },

  listDevices(): Promise<AuthResult<{ devices: AccountDevice[]; limit: number }>> {
    return ask(deviceService.getToken(), {
      method: "GET",
      path: "/devices",
      answer: () => import("./device-answers").then((answers) => answers.accountDevices),
    });
  },

  revokeDevice(deviceId: string): Promise<AuthResult<true>> {
    return revoke({ deviceId });
  },

  /** Also takes the device in hand, which `revokeDevice` refuses. */
  revokeDeviceForLogout(deviceId: string): Promise<AuthResult<true>> {
    return revoke({ deviceId, logout: true });
  },
};

function revoke(body: { deviceId: string; logout?: true }): Promise<AuthResult<true>> {
  return ask(deviceService.getToken(), {
    method: "POST",
    path: "/devices/revoke",
    body,
    answer: () => import("./device-answers").then((answers) => answers.accepted),
  });
}

async function ask<Data>(
  registration: Promise<string | null>,
  call: CheckedRequestOptions<Data>,
  sendAs: typeof asThisDevice<Data> = (token, send) => send(token),
): Promise<AuthResult<Data>> {
  const token = await registration;
  if (!token) return { ok: false, error: "not_registered" };
  try {
    const send = (known: string) => backendRequest({ ...call, token: known, timeoutMs: SHORT_TIMEOUT });
    return { ok: true, data: await sendAs(token, send) };
  } catch (error) {
    return failureOf(error);
  }
}

function failureOf(error: unknown): AuthFailure {
  const message = error instanceof Error ? error.message : undefined;
  const failure = { ok: false, ...(message && { message }) } as const;
  if (error instanceof NetworkError) return { ...failure, error: "offline" };
  if (!(error instanceof BackendError)) return { ...failure, error: "unknown" };
  const retryAfter = error.numeric("retryAfter");
  const attemptsRemaining = error.numeric("attemptsRemaining");
  return {
    ...failure,
    error:
      error.code === "unauthorized"
        ? "not_registered"
        : (REFUSALS.find((code) => code === error.code) ?? "unknown"),
    ...(retryAfter !== undefined && { retryAfter }),
    ...(attemptsRemaining !== undefined && { attemptsRemaining }),
  };
}

async function storePhone(phone: string): Promise<void> {
  await repositories.appSettings.patch({ phone }).catch(() => undefined);
}
