/** What the server knows of the newest version. */
export interface AppRelease {
  /** A build number; null when the server has no release. */
  latest: number | null;
  /** The oldest build that still works. */
  minSupported: number | null;
  versionName: string | null;
  /** One line for each change. */
  releaseNotes: string | null;
  downloadUrl: string | null;
}

export interface VersionCheckResult {
  /** The installed build number. */
  installed: number;
  release: AppRelease;
  hasUpdate: boolean;
  isObsolete: boolean;
}

export interface VersionService {
  /** Null when nothing could be learned. Never rejects; calls at the same moment share one check. */
  check(): Promise<VersionCheckResult | null>;
  /** Whether the teacher put this build aside less than a day ago. */
  isDismissed(latest: number, now?: number): boolean;
  dismiss(latest: number, now?: number): void;
  openDownload(url: string): Promise<void>;
}

/** Asks no server yet, so no version is ever offered. */
export const versionService: VersionService = {
  check: async () => null,
  isDismissed: () => false,
  dismiss() {
    throw new Error("No version is offered yet, so none can be put aside.");
  },
  async openDownload() {
    throw new Error("The download page can't be opened yet.");
  },
};

/** Records the installed build number; true once after it has grown. Nothing is recorded yet. */
export function postUpdateKnownCode(_code: number | null): boolean {
  return false;
}
