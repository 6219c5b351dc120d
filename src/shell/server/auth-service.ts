export type AuthErrorCode =
  | "not_registered"
  | "offline"
  | "invalid_phone"
  | "invalid_code"
  | "otp_invalid"
  | "otp_expired"
  | "resend_too_soon"
  | "phone_rate_limited"
  | "ip_rate_limited"
  | "too_many_attempts"
  | "sms_unavailable"
  | "sms_failed"
  | "cannot_revoke_current"
  | "device_not_found"
  | "unknown";

export interface AuthFailure {
  ok: false;
  error: AuthErrorCode;
  message?: string;
  /** In seconds. */
  retryAfter?: number;
  attemptsRemaining?: number;
}

export type AuthResult<Data> = { ok: true; data: Data } | AuthFailure;

export interface SentCode {
  /** The number as the server writes it. */
  phone: string;
  /** In seconds. */
  resendAfter: number;
}

export interface BoundPhone {
  phone: string;
  action: "bound" | "already_bound" | "recovered";
  /** How many old devices were signed out to make room for this one. */
  evictedDevices: number;
}

export interface AccountDevice {
  id: string;
  label?: string;
  platform: string;
  isCurrent: boolean;
  lastSeenAt?: string;
}

/** Signing in with a code sent by SMS, and the devices of the account. No operation ever rejects. */
export interface AuthService {
  connectedPhone(): Promise<string | null>;
  requestCode(phone: string): Promise<AuthResult<SentCode>>;
  verifyCode(phone: string, code: string): Promise<AuthResult<BoundPhone>>;
  listDevices(): Promise<AuthResult<{ devices: AccountDevice[]; limit: number }>>;
  revokeDevice(deviceId: string): Promise<AuthResult<true>>;
  revokeDeviceForLogout(deviceId: string): Promise<AuthResult<true>>;
}

const unregistered = async (): Promise<AuthFailure> => ({ ok: false, error: "not_registered" });

/** Devices can't register yet, and every answer says so. */
export const authService: AuthService = {
  connectedPhone: async () => null,
  requestCode: unregistered,
  verifyCode: unregistered,
  listDevices: unregistered,
  revokeDevice: unregistered,
  revokeDeviceForLogout: unregistered,
};
