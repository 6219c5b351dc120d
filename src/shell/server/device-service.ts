/** This device's registration with the server. No operation ever rejects. */
export interface DeviceService {
  /** The stored device token, without asking the server for one. */
  getToken(): Promise<string | null>;
  /** The stored token or that of a registration, which callers at the same moment share. */
  ensureRegistered(): Promise<string | null>;
  fireAndForgetRegister(): void;
  syncTeacherName(name: string): Promise<void>;
  /** Sends the stored teacher's name once for each installation. */
  backfillTeacherNameOnce(): Promise<void>;
  /** Drops the language-model key that an earlier version let the teacher enter. */
  clearLegacyAiCredentials(): Promise<void>;
}

/** Asks no server yet, so the device stays unregistered. */
export const deviceService: DeviceService = {
  getToken: async () => null,
  ensureRegistered: async () => null,
  fireAndForgetRegister() {},
  async syncTeacherName() {},
  async backfillTeacherNameOnce() {},
  async clearLegacyAiCredentials() {},
};
