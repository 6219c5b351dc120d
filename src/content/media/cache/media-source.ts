export interface ResolvedMediaSource {
  /** What the page can show or play. */
  uri: string;
  /** Whether it is a copy on this device. */
  isLocal: boolean;
}

export interface ExternalDownloadState {
  status: "paused" | "error";
  bytesDownloaded: number;
  totalBytes: number;
}

export type CacheExternalResult = { ok: true } | { ok: false; paused: true } | { ok: false; error: string };

/** The bytes so far, and all of them where the size is known. */
export type ByteProgress = (bytesDownloaded: number, totalBytes: number | undefined) => void;
