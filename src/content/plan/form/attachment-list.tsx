import { Paperclip } from "lucide-react";
import type { MediaRef } from "@/store/core/records";
import { toPersianText } from "@/store/rules/digits";
import { moveAt, removeAt } from "./list-changes";
import { Hint, ItemActions, PartHeading } from "./plan-fields";

interface AttachmentListProps {
  label: string;
  hint?: string;
  items: readonly MediaRef[];
  onChange: (items: MediaRef[]) => void;
}

/** Attachments come with the official plans only; here they are sorted and taken out. */
export function AttachmentList({ label, hint, items, onChange }: AttachmentListProps) {
  return (
    <div className="grid gap-1">
      <PartHeading label={label} hint={hint} />
      {items.length === 0 && <Hint>پیوستی ندارد</Hint>}
      {items.map(({ assetId, caption, offlineReady }, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the same file may stand in the list twice.
        <div key={place} className="flex items-center gap-2.5">
          <Paperclip aria-hidden className="size-4 flex-none text-muted-foreground" />
          <div className="min-w-0 flex-1">
            <p className="wrap-anywhere text-sm">{toPersianText(caption) || assetId}</p>
            <p className="wrap-anywhere text-muted-foreground text-xs">
              <bdi dir="ltr">{assetId}</bdi>
              {offlineReady && " · آماده‌ی آفلاین"}
            </p>
          </div>
          <ItemActions
            up="بالا"
            down="پایین"
            remove="حذف این پیوست"
            place={place}
            count={items.length}
            onMove={(step) => onChange(moveAt(items, place, step))}
            onRemove={() => onChange(removeAt(items, place))}
          />
        </div>
      ))}
    </div>
  );
}
