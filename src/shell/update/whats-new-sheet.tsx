import { PartyPopper } from "lucide-react";
import { Button } from "@/shell/controls/button";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { toPersianDigits } from "@/store/rules/digits";
import { parseReleaseNotes } from "./release-notes";
import { ReleaseNotesList } from "./release-notes-list";
import type { Changes } from "./use-version-news";

interface WhatsNewSheetProps {
  open: boolean;
  changes?: Changes;
  onClose: () => void;
}

/** Tells on the first start after an update what has changed. */
export function WhatsNewSheet({ open, changes, onClose }: WhatsNewSheetProps) {
  const { items = [] } = parseReleaseNotes(changes?.releaseNotes) ?? {};
  return (
    <ResponsiveSheet open={open} onClose={onClose} title="دورویک معلم تازه شد">
      <div className="grid justify-items-center gap-1.5 pt-2 text-center">
        <div aria-hidden className="empty-orb cat-sun">
          <PartyPopper />
        </div>
        {changes?.versionName && (
          <p className="font-semibold">
            نسخه‌ی <bdi dir="ltr">{toPersianDigits(changes.versionName)}</bdi>
          </p>
        )}
        <p className="text-muted-foreground text-sm">چند چیز بهتر شد — نگاهی بینداز:</p>
      </div>
      {items.length > 0 && (
        <div className="mt-4">
          <ReleaseNotesList items={items} />
        </div>
      )}
      <Button size="lg" className="mt-5 w-full" onClick={onClose}>
        متوجه شدم
      </Button>
    </ResponsiveSheet>
  );
}
