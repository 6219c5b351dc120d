import { Play, X } from "lucide-react";
import { useState } from "react";
import { isOnline } from "@/platform/network";
import { Button } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import { toPersianText } from "@/store/rules/digits";
import type { MediaItemProps } from "./audio-items";
import { isDownloadableExternal } from "./cache/media-address";
import { FileActionButton } from "./file-action-button";
import { MediaButton } from "./media-button";
import { MediaLayer } from "./media-layer";
import { MediaUnavailable } from "./media-unavailable";
import { useExternalDownload } from "./use-external-download";
import { useOnlineRetryKey } from "./use-online-retry-key";
import { usePlayback } from "./use-playback";

/** A film on another host: a file that can be stored, or a code that is only ever shown live. */
export function ExternalVideoCard({ asset, title, source: given, onBroken }: MediaItemProps) {
  const { source, hasCopy, action, message, setMessage, sizeLine } = useExternalDownload(asset, title, given);
  const [isOpen, setOpen] = useState(false);
  const isFile = isDownloadableExternal(asset);

  function open() {
    const canPlay = hasCopy || isOnline();
    setMessage(canPlay ? undefined : "این ویدیو نیاز به اینترنت دارد");
    setOpen(canPlay);
  }

  return (
    <div className="grid w-60 grid-cols-1 content-start gap-1">
      <div className="flex items-center gap-1 rounded-md bg-muted p-1.5">
        <Button variant="ghost" className="min-w-0 flex-1 justify-start px-2" onClick={open}>
          <span className="grid size-9 flex-none place-items-center rounded-full bg-accent text-accent-foreground">
            <Play aria-hidden className="size-4" />
          </span>
          <span className="truncate text-sm">{toPersianText(title || "ویدیوی خارجی")}</span>
        </Button>
        {isFile && <FileActionButton action={action} downloadLabel="دانلود" ringSize={26} />}
      </div>
      {message && <ActionError>{message}</ActionError>}
      {sizeLine && <p className="text-muted-foreground text-xs">{sizeLine}</p>}
      <MediaLayer isOpen={isOpen} label={title || "ویدیوی خارجی"} onClose={() => setOpen(false)}>
        {/* biome-ignore lint/a11y/noStaticElementInteractions: the close button and Escape do the same. */}
        {/* biome-ignore lint/a11y/useKeyWithClickEvents: the close button and Escape do the same. */}
        <div
          className="relative grid size-full place-items-center"
          onClick={({ target, currentTarget }) => target === currentTarget && setOpen(false)}
        >
          {isFile ? (
            <Film src={source.uri} title={title} onBroken={() => onBroken(hasCopy)} />
          ) : (
            <EmbeddedFilm code={asset.externalUrl ?? ""} title={title} />
          )}
          <MediaButton
            icon={X}
            label="بستن"
            className="absolute start-3 top-3"
            onClick={() => setOpen(false)}
          />
        </div>
      </MediaLayer>
    </div>
  );
}

function Film({ src, title, onBroken }: { src: string; title: string; onBroken: () => void }) {
  const { problem, events } = usePlayback(onBroken);
  return (
    <>
      <video src={src} controls autoPlay playsInline className="max-h-full max-w-full" {...events} />
      {problem && (
        <MediaUnavailable caption={title} problem={problem} className="absolute inset-x-4 top-18" />
      )}
    </>
  );
}

/** The player measures the width of what it stands in, so every box around it takes the full width. */
function EmbeddedFilm({ code, title }: { code: string; title: string }) {
  const returns = useOnlineRetryKey();
  return (
    <iframe
      // One that has failed without a network loads once more.
      key={returns}
      title={title || "ویدیوی خارجی"}
      // A document of its own address can't reach the application's records.
      src={`data:text/html;charset=utf-8,${encodeURIComponent(embedDocument(code))}`}
      allow="autoplay; fullscreen; encrypted-media; picture-in-picture"
      allowFullScreen
      className="aspect-video max-h-full w-full border-0"
    />
  );
}

function embedDocument(code: string): string {
  return `<!doctype html><html><head><meta charset="utf-8"><style>
html,body{margin:0;padding:0;width:100%;height:100%;background:#000;overflow:hidden}
#__wrap{display:flex;flex-direction:column;justify-content:center;width:100%;height:100%}
#__wrap>*{width:100%}
#__wrap iframe,#__wrap video{width:100%;border:0}
</style></head><body><div id="__wrap">${code.trim()}</div></body></html>`;
}
