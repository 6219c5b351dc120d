import { WifiOff } from "lucide-react";
import { useState } from "react";
import { ActionError } from "@/shell/controls/field";
import { useOnlineStatus } from "@/shell/use-online-status";
import type { AssetRegistryEntry } from "@/store/repositories/asset-registry";
import { toPersianText } from "@/store/rules/digits";
import { AudioPlayer } from "./audio-player";
import type { ResolvedMediaSource } from "./cache/media-source";
import { shareStoredFile } from "./share-media";
import { useExternalDownload } from "./use-external-download";

export interface MediaItemProps {
  asset: AssetRegistryEntry;
  title: string;
  source: ResolvedMediaSource;
  onBroken: (isLocal: boolean) => void;
}

/** A sound on another host. */
export function ExternalAudioItem({ asset, title, source: given, onBroken }: MediaItemProps) {
  const { source, hasCopy, phase, action, message, sizeLine } = useExternalDownload(asset, title, given);
  const isOnline = useOnlineStatus();
  // What the class is listening to has mostly arrived, and goes on without a network.
  const [isStarted, setStarted] = useState(false);
  if (!hasCopy && !isOnline && !isStarted && phase !== "paused") {
    return (
      <p className="flex items-center gap-2 rounded-md bg-muted px-3.5 py-3 text-muted-foreground text-sm">
        <WifiOff aria-hidden className="size-4 flex-none" />
        {toPersianText(title)} — نیاز به اینترنت دارد
      </p>
    );
  }
  return (
    <div className="grid w-104 max-w-full grid-cols-1 gap-1">
      <AudioPlayer
        src={source.uri}
        title={title}
        action={action}
        onPlay={() => setStarted(true)}
        onBroken={() => onBroken(hasCopy)}
      />
      {message && <ActionError>{message}</ActionError>}
      {sizeLine && <p className="text-muted-foreground text-xs">{sizeLine}</p>}
    </div>
  );
}

export function LocalAudioItem({ asset, title, source, onBroken }: MediaItemProps) {
  const [message, setMessage] = useState<string>();
  async function share() {
    setMessage(undefined);
    setMessage(await shareStoredFile(asset.id, title));
  }
  return (
    <div className="grid w-104 max-w-full grid-cols-1 gap-1">
      <AudioPlayer
        src={source.uri}
        title={title}
        action={{ type: "share", onClick: () => void share() }}
        onBroken={() => onBroken(source.isLocal)}
      />
      {message && <ActionError>{message}</ActionError>}
    </div>
  );
}
