import { Play } from "lucide-react";
import type { ReactNode } from "react";
import { Spinner } from "@/shell/controls/button";
import { toPersianText } from "@/store/rules/digits";
import { ExternalAudioItem, LocalAudioItem } from "./audio-items";
import { ExternalVideoCard } from "./external-video-card";
import { InteractiveExamCard } from "./interactive-exam-card";
import type { MediaLookup } from "./media-lookups";
import { MediaUnavailable } from "./media-unavailable";
import { PdfAttachmentRow } from "./pdf-attachment-row";

interface GalleryTileProps {
  lookup: MediaLookup;
  caption: string;
  onOpen: () => void;
  onRetry: () => void;
  onBroken: (isLocal: boolean) => void;
}

export function GalleryTile({ lookup, caption, onOpen, onRetry, onBroken }: GalleryTileProps) {
  if (lookup.status === "loading") {
    return (
      <Square caption={lookup.isRetry ? "تلاش دوباره…" : ""}>
        <div className="grid size-full place-items-center rounded-md bg-muted text-muted-foreground">
          <Spinner className="size-6" />
        </div>
      </Square>
    );
  }
  if (lookup.status !== "ready") {
    return (
      <MediaUnavailable
        caption={caption}
        problem={lookup.status}
        onRetry={onRetry}
        className="w-104 max-w-full"
      />
    );
  }

  const { asset, source, isBroken } = lookup;
  const player = { asset, title: caption, source, onBroken };
  switch (asset.type) {
    case "image":
      if (isBroken)
        return (
          <MediaUnavailable caption={caption} problem="playback" kind="image" className="w-104 max-w-full" />
        );
      return (
        <Square caption={caption}>
          <Thumbnail label={caption} onOpen={onOpen}>
            <img
              src={source.uri}
              alt={caption}
              loading="lazy"
              onError={() => onBroken(source.isLocal)}
              className="size-full object-cover"
            />
          </Thumbnail>
        </Square>
      );
    case "video":
      return (
        <Square caption={caption}>
          <Thumbnail label={caption || "ویدیو"} onOpen={onOpen}>
            <VideoThumbnail src={source.uri} onBroken={() => onBroken(source.isLocal)} />
          </Thumbnail>
        </Square>
      );
    case "external_video":
      return <ExternalVideoCard {...player} />;
    case "external_audio":
      return <ExternalAudioItem {...player} />;
    case "audio":
      return <LocalAudioItem {...player} />;
    case "interactive":
      return <InteractiveExamCard assetId={asset.id} caption={caption} source={source} onBroken={onBroken} />;
    case "pdf":
      return <PdfAttachmentRow assetId={asset.id} caption={caption} source={source} />;
  }
}

function Square({ caption, children }: { caption: string; children: ReactNode }) {
  return (
    <figure className="grid w-28 grid-cols-1 content-start gap-1">
      <div className="size-28">{children}</div>
      <figcaption className="truncate text-muted-foreground text-xs">{toPersianText(caption)}</figcaption>
    </figure>
  );
}

function Thumbnail({ label, onOpen, children }: { label: string; onOpen: () => void; children: ReactNode }) {
  return (
    <button
      type="button"
      aria-label={label || "تصویر"}
      onClick={onOpen}
      className="press relative size-full overflow-clip rounded-md bg-muted"
    >
      {children}
    </button>
  );
}

function VideoThumbnail({ src, onBroken }: { src: string; onBroken: () => void }) {
  return (
    <>
      <video
        src={src}
        muted
        playsInline
        preload="auto"
        onLoadedMetadata={({ currentTarget }) => {
          currentTarget.currentTime = 0.1;
        }}
        onError={onBroken}
        className="pointer-events-none size-full object-cover"
      />
      <span className="absolute inset-0 grid place-items-center bg-black/30">
        <span className="grid size-11 place-items-center rounded-full bg-black/60 text-white">
          <Play aria-hidden />
        </span>
      </span>
    </>
  );
}
