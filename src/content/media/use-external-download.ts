import { useEffect, useEffectEvent, useRef, useState } from "react";
import { isOnline } from "@/platform/network";
import type { AssetRegistryEntry } from "@/store/repositories/asset-registry";
import { assetCacheService } from "./cache/asset-cache-service";
import { formatBytesFa } from "./cache/format-bytes-fa";
import { isDownloadableExternal } from "./cache/media-address";
import type { ResolvedMediaSource } from "./cache/media-source";
import type { AudioPlayerAction } from "./file-action-button";
import { shareStoredFile } from "./share-media";

export type ExternalDownloadPhase = "idle" | "downloading" | "paused" | "done" | "error";

interface Received {
  bytes: number;
  /** Undefined while the size of the file isn't known. */
  progress: number | undefined;
}

const received = (bytes: number, totalBytes: number | undefined): Received => ({
  bytes,
  progress: totalBytes ? bytes / totalBytes : undefined,
});

/** A file of another host that the teacher may store on her phone: where it is now, and what she can do with it. */
export function useExternalDownload(asset: AssetRegistryEntry, title: string, given: ResolvedMediaSource) {
  const { id } = asset;
  const [source, setSource] = useState(given);
  const [phase, setPhase] = useState<ExternalDownloadPhase>(given.isLocal ? "done" : "idle");
  const [{ bytes, progress }, setReceived] = useState(received(0, undefined));
  const [message, setMessage] = useState<string>();
  const hasCopy = source.isLocal;

  const canBePaused = isDownloadableExternal(asset) && !hasCopy;
  const findPaused = useEffectEvent(async (isHere: () => boolean) => {
    const state = canBePaused ? await assetCacheService.getExternalDownloadState(id).catch(() => null) : null;
    if (!isHere() || state?.status !== "paused") return;
    setReceived(received(state.bytesDownloaded, state.totalBytes));
    setPhase((current) => (current === "idle" ? "paused" : current));
  });
  const isRunning = useRef(false);
  useEffect(() => {
    let isHere = true;
    void findPaused(() => isHere);
    return () => {
      isHere = false;
      // What has arrived is kept for the next visit.
      if (isRunning.current) assetCacheService.pauseExternalDownload(id).catch(() => undefined);
    };
  }, [id]);

  async function download() {
    if (isRunning.current) return;
    if (!isOnline()) return setMessage("برای دانلود به اینترنت نیاز است");
    isRunning.current = true;
    setPhase("downloading");
    setMessage(undefined);
    const result = await assetCacheService.cacheExternalAsset(id, (...sizes) =>
      setReceived(received(...sizes)),
    );
    isRunning.current = false;
    if (result.ok) {
      const stored = await assetCacheService.ensureCached(id, "lazy");
      setSource({ uri: stored?.uri ?? source.uri, isLocal: true });
      setPhase("done");
    } else if ("paused" in result) setPhase("paused");
    else {
      setPhase("error");
      setMessage(result.error || "دانلود ناموفق بود");
    }
  }

  async function share() {
    setMessage(undefined);
    setMessage(await shareStoredFile(id, title));
  }

  const action: AudioPlayerAction = hasCopy
    ? { type: "share", onClick: () => void share() }
    : {
        type: "download",
        state: phase,
        progress,
        onClick() {
          if (phase === "downloading") assetCacheService.pauseExternalDownload(id).catch(() => undefined);
          else void download();
        },
      };
  const arrived = progress === undefined && bytes > 0 ? `${formatBytesFa(bytes)} دانلود شد` : undefined;
  return {
    source,
    hasCopy,
    phase,
    message,
    setMessage,
    /** How much has arrived, where no percentage can tell it. */
    sizeLine:
      phase === "paused" && arrived ? `${arrived} — متوقف‌شده` : phase === "downloading" ? arrived : undefined,
    action,
  };
}
