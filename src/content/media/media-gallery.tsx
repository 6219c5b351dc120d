import { useEffect, useEffectEvent, useState, useSyncExternalStore } from "react";
import { filterValidMediaRefs } from "@/content/model/media-refs";
import { onOnlineChange } from "@/platform/network";
import { useLaterView } from "@/shell/use-later-view";
import type { MediaRef } from "@/store/core/records";
import { GalleryTile } from "./gallery-tile";
import { type Attachment, type MediaLookup, MediaLookups } from "./media-lookups";
import type { ViewerItem } from "./media-viewer";

const LOADING: MediaLookup = { status: "loading", isRetry: false };

const loadViewer = () => import("./media-viewer").then((module) => module.MediaViewer);

/** The attachments of a lesson, each as what it is. */
export function MediaGallery({ items }: { items: readonly MediaRef[] | null | undefined }) {
  const attachments = attachmentsOf(filterValidMediaRefs(items));
  const { found, lookups } = useMediaLookups(attachments);
  const [openKey, setOpenKey] = useState<string>();

  const captionOf = ({ key, item }: Attachment) => {
    const lookup = found.get(key);
    const asset = lookup && "asset" in lookup ? lookup.asset : undefined;
    return item.caption?.trim() || asset?.description || "";
  };
  const viewable = attachments.flatMap((attachment): ViewerItem[] => {
    const lookup = found.get(attachment.key);
    const isViewable =
      lookup?.status === "ready" && (lookup.asset.type === "image" || lookup.asset.type === "video");
    return isViewable ? [{ ...lookup, key: attachment.key, caption: captionOf(attachment) }] : [];
  });
  const reportBroken = (key: string, isLocal: boolean) => lookups.reportBroken(key, isLocal);

  if (attachments.length === 0) return null;
  return (
    <>
      {/* As wide as its place, never as its contents: a long caption would push the page off a phone's screen. */}
      <ul className="flex w-0 min-w-full flex-wrap gap-3">
        {attachments.map((attachment) => (
          <li key={attachment.key} className="min-w-0 max-w-full">
            <GalleryTile
              lookup={found.get(attachment.key) ?? LOADING}
              caption={captionOf(attachment)}
              onOpen={() => setOpenKey(attachment.key)}
              onRetry={() => lookups.retry(attachment.key)}
              onBroken={(isLocal) => reportBroken(attachment.key, isLocal)}
            />
          </li>
        ))}
      </ul>
      {viewable.length > 0 && (
        <LaterViewer
          items={viewable}
          openKey={openKey}
          onClose={() => setOpenKey(undefined)}
          onBroken={reportBroken}
        />
      )}
    </>
  );
}

interface LaterViewerProps {
  items: readonly ViewerItem[];
  openKey: string | undefined;
  onClose: () => void;
  onBroken: (key: string, isLocal: boolean) => void;
}

/** Its script comes while the teacher looks at the tiles. */
function LaterViewer({ items, openKey, onClose, onBroken }: LaterViewerProps) {
  const MediaViewer = useLaterView(loadViewer, openKey !== undefined);
  return (
    MediaViewer && (
      <MediaViewer
        isOpen={openKey !== undefined}
        items={items}
        startKey={openKey ?? ""}
        onClose={onClose}
        onBroken={(key) => onBroken(key, items.find((item) => item.key === key)?.source.isLocal ?? false)}
      />
    )
  );
}

function attachmentsOf(refs: readonly MediaRef[]): Attachment[] {
  const times = new Map<string, number>();
  return refs.map((item) => {
    const time = (times.get(item.assetId) ?? 0) + 1;
    times.set(item.assetId, time);
    return { key: `${item.assetId}#${time}`, item };
  });
}

function useMediaLookups(attachments: readonly Attachment[]) {
  const [lookups] = useState(() => new MediaLookups());
  const found = useSyncExternalStore(lookups.subscribe, lookups.getSnapshot);
  const showThem = useEffectEvent(() => lookups.show(attachments));
  // biome-ignore lint/correctness/useExhaustiveDependencies: another list of files is one with other keys.
  useEffect(() => showThem(), [attachments.map(({ key }) => key).join()]);
  useEffect(() => () => lookups.close(), [lookups]);
  useEffect(() => onOnlineChange((isOnline) => isOnline && lookups.networkReturned()), [lookups]);
  return { found, lookups };
}
