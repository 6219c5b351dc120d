import { Cloud, CloudOff, FileText, History } from "lucide-react";
import { useSyncPanelData } from "@/sync/engine/use-sync-panel-data";
import { useSyncStatus } from "@/sync/engine/use-sync-status";

export { DataTabIntro as Section };

/** Tells where the records are before the teacher decides anything about them. */
function DataTabIntro() {
  const { data, isLoading } = useSyncPanelData();
  const { reason } = useSyncStatus();
  if (isLoading) return null;
  // Once the account was deleted from another device, the last copy lies here.
  const lines = [
    data.engineEnabled && reason !== "account_deleted"
      ? { Icon: Cloud, text: "اطلاعاتت خودکار روی سرور دورویک نگه داشته می‌شود (همگام‌سازی)." }
      : { Icon: CloudOff, text: "اطلاعاتت روی همین گوشی است و هنوز با سرور همگام نمی‌شود." },
    { Icon: FileText, text: "خروجی برای وقتی است که فایلی می‌خواهی دست خودت باشد." },
    { Icon: History, text: "پشتیبان روش قدیمی است و تا مدتی می‌ماند." },
  ];
  return (
    <ul className="card mb-3 grid break-inside-avoid gap-2 p-4 text-sm">
      {lines.map(({ Icon, text }) => (
        <li key={text} className="flex gap-2.5">
          <Icon aria-hidden className="mt-0.5 size-4.5 flex-none text-muted-foreground" />
          {text}
        </li>
      ))}
    </ul>
  );
}
