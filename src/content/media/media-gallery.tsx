import { Paperclip } from "lucide-react";
import { filterValidMediaRefs } from "@/content/model/media-refs";
import type { MediaRef } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";

/** The attachments of a lesson by their captions. It can't open them yet. */
export function MediaGallery({ items }: { items: readonly MediaRef[] }) {
  const captions = filterValidMediaRefs(items).map(({ caption }) => caption.trim());
  return (
    <ul className="grid gap-1.5">
      {captions
        .filter((caption) => caption !== "")
        .map((caption) => (
          <li key={caption} className="flex items-start gap-2 text-sm">
            <Paperclip aria-hidden className="mt-0.5 size-4 text-muted-foreground" />
            {toPersianDigits(caption)}
          </li>
        ))}
    </ul>
  );
}
