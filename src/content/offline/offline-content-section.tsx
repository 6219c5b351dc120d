import { Download } from "lucide-react";
import { useState } from "react";
import { Button } from "@/shell/controls/button";
import { SettingsSection } from "@/shell/controls/settings-section";
import { OfflineContentSheet } from "./offline-content-sheet";

export function OfflineContentSection({ grade }: { grade: number }) {
  const [isOpen, setOpen] = useState(false);
  return (
    <SettingsSection title="محتوای آفلاین">
      <p className="px-1 text-muted-foreground text-sm">
        تصویر، ویدیو، صوت و کاربرگ‌های پایه خودت رو از قبل روی دستگاه ذخیره کن تا حتی بدون اینترنت هم در دسترس
        باشند.
      </p>
      <Button variant="quiet" className="w-full" onClick={() => setOpen(true)}>
        <Download />
        دانلود محتوای آفلاین این پایه
      </Button>
      <OfflineContentSheet open={isOpen} onClose={() => setOpen(false)} grade={grade} />
    </SettingsSection>
  );
}
