import { ImageDown, Share2, X } from "lucide-react";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import Lightbox, {
  ACTION_CLOSE,
  type ComponentProps,
  type ControllerRef,
  createModule,
  LightboxRoot,
  MODULE_NO_SCROLL,
  MODULE_PORTAL,
  MODULE_TOOLBAR,
  type Plugin,
  useEvents,
} from "yet-another-react-lightbox";
import "yet-another-react-lightbox/styles.css";
import { isPhoneShell } from "@/platform/native";
import { saveToAlbum } from "@/platform/photo-album";
import { errorSentence } from "@/shell/error-sentence";
import { useWrite } from "@/shell/use-write";
import { toPersianText } from "@/store/rules/digits";
import { assetCacheService } from "./cache/asset-cache-service";
import { GalleryVideo } from "./gallery-video";
import { MediaButton } from "./media-button";
import { MediaLayer } from "./media-layer";
import type { ReadyMedia } from "./media-lookups";
import { MediaUnavailable } from "./media-unavailable";
import { ONLY_IN_APP, shareNamedCopy } from "./share-media";

export interface ViewerItem extends ReadyMedia {
  key: string;
  caption: string;
}

interface MediaViewerProps {
  isOpen: boolean;
  onClose: () => void;
  /** In the order of the tiles: on a right-to-left page the next one comes from the left. */
  items: readonly ViewerItem[];
  startKey: string;
  onBroken: (key: string) => void;
}

/** Pictures and films on the whole screen, to be swiped through. */
export function MediaViewer({ isOpen, onClose, ...content }: MediaViewerProps) {
  const start = content.items.find(({ key }) => key === content.startKey);
  return (
    <MediaLayer isOpen={isOpen} onClose={onClose} label={start?.caption || "رسانه"}>
      <Viewer {...content} onClose={onClose} />
    </MediaLayer>
  );
}

function Viewer({ items: given, startKey, onClose, onBroken }: Omit<MediaViewerProps, "isOpen">) {
  // What the gallery learns meanwhile must not move the picture that the class is looking at.
  const [items] = useState(given);
  const [slides] = useState(() => given.map(({ source }) => ({ src: source.uri })));
  const [place, setPlace] = useState(() => given.findIndex(({ key }) => key === startKey));
  const [broken, setBroken] = useState<ReadonlySet<string>>(new Set());
  const [message, setMessage] = useState<string>();
  const saving = useWrite();
  const sharing = useWrite();
  const lightbox = useRef<ControllerRef>(null);
  useArrowKeys(lightbox);

  const current = items[place];
  if (!current) return null;
  const { asset, caption } = current;
  const description = asset.description ?? "";
  const isImage = asset.type === "image";

  async function act(action: () => Promise<string | undefined>) {
    setMessage(undefined);
    setMessage(await action());
  }

  return (
    <div className="absolute inset-0 select-none">
      <Lightbox
        open
        close={onClose}
        index={place}
        slides={slides}
        plugins={[inLayer]}
        carousel={{ finite: true, padding: 0, spacing: 0 }}
        controller={{ ref: lightbox, closeOnPullDown: true }}
        on={{ view: ({ index }) => setPlace(index) }}
        render={{
          buttonPrev: () => null,
          buttonNext: () => null,
          slide({ slide, offset }) {
            const item = items[slides.indexOf(slide)];
            if (!item) return null;
            if (item.asset.type === "video") {
              return (
                <GalleryVideo
                  src={item.source.uri}
                  isActive={offset === 0}
                  title={item.caption}
                  description={item.asset.description ?? ""}
                  onBroken={() => onBroken(item.key)}
                />
              );
            }
            if (broken.has(item.key)) {
              return (
                <MediaUnavailable caption={item.caption} problem="playback" kind="image" className="m-4" />
              );
            }
            return (
              <img
                src={item.source.uri}
                alt={item.caption}
                draggable={false}
                onError={() => {
                  setBroken(new Set([...broken, item.key]));
                  onBroken(item.key);
                }}
                // Where there is room, nothing of the picture lies under the bars.
                className="max-h-full max-w-full object-contain [@media(min-height:640px)]:max-h-[calc(100%-8.5rem)]"
              />
            );
          },
        }}
      />
      <div className="pointer-events-none absolute inset-x-0 top-0 flex items-center gap-2 bg-black/40 p-3">
        <MediaButton icon={X} label="بستن" onClick={onClose} />
        <p className="min-w-0 flex-1 truncate text-center font-semibold">{toPersianText(caption)}</p>
        <MediaButton
          icon={Share2}
          label="اشتراک‌گذاری"
          busy={sharing.isBusy}
          disabled={sharing.isBusy}
          onClick={() => sharing.run(() => act(() => shareNamedCopy(asset.id, caption)), "")}
        />
        <MediaButton
          icon={ImageDown}
          label="ذخیره در گالری"
          busy={saving.isBusy}
          disabled={saving.isBusy}
          onClick={() =>
            saving.run(() => act(() => saveToGallery(asset.id, isImage ? "photo" : "video")), "")
          }
        />
      </div>
      <div role="status" className="pointer-events-none absolute inset-x-4 top-20">
        {message && (
          <p className="mx-auto w-fit rounded-full bg-black/80 px-4 py-2 text-center text-sm">{message}</p>
        )}
      </div>
      {isImage && description && (
        <p className="pointer-events-none absolute inset-x-0 bottom-0 bg-black/60 px-4 py-3 text-sm">
          {toPersianText(description)}
        </p>
      )}
    </div>
  );
}

const SAVE_FAILED = "ذخیره ناموفق بود";

/** Gives what the teacher is told. */
async function saveToGallery(assetId: string, kind: "photo" | "video"): Promise<string> {
  if (!isPhoneShell()) return ONLY_IN_APP;
  try {
    const file = await assetCacheService.ensureLocalFileForAction(assetId);
    if (file === null) return SAVE_FAILED;
    await saveToAlbum(file, kind);
    return "در گالری «دورویک معلم» ذخیره شد";
  } catch (error) {
    return errorSentence(error, SAVE_FAILED);
  }
}

/** The film's page sends its swipes as keys, and the carousel hears only those that are pressed inside it. */
function useArrowKeys(lightbox: { current: ControllerRef | null }) {
  const hear = useEffectEvent((event: KeyboardEvent) => {
    if (event.target instanceof HTMLInputElement) return;
    if (event.key === "ArrowLeft") lightbox.current?.next();
    else if (event.key === "ArrowRight") lightbox.current?.prev();
    else return;
    event.stopPropagation();
  });
  useEffect(() => {
    const listener = (event: KeyboardEvent) => hear(event);
    window.addEventListener("keydown", listener, { capture: true });
    return () => window.removeEventListener("keydown", listener, { capture: true });
  }, []);
}

/** Puts the carousel into the layer that stands, instead of one of its own. */
const inLayer: Plugin = ({ replace, remove }) => {
  remove(MODULE_NO_SCROLL);
  remove(MODULE_TOOLBAR);
  replace(MODULE_PORTAL, createModule("layer", Layer));
};

function Layer({ close, children }: ComponentProps) {
  const { subscribe } = useEvents();
  const end = useEffectEvent(close);
  useEffect(() => subscribe(ACTION_CLOSE, () => end()), [subscribe]);
  return <LightboxRoot className="yarl__relative size-full">{children}</LightboxRoot>;
}
