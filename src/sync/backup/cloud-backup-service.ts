export interface CloudBackupService {
  /** Makes a backup when the last one is some days old. Never rejects and reports nothing. */
  maybeRunAuto(): Promise<void>;
}

/** There are no cloud backups yet, and none is ever reported as made. */
export const cloudBackupService: CloudBackupService = {
  async maybeRunAuto() {},
};
