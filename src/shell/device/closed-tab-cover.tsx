import { RefreshCw } from "lucide-react";
import { useEffect, useRef, useState, useSyncExternalStore } from "react";
import { Button } from "@/shell/controls/button";
import { applyWaitingWorker } from "@/shell/update/web-update";
import { isDatabaseClosed, onDatabaseClosed } from "@/store/core/db";

/**
 * Covers the page once another tab deletes or upgrades the database, or has upgraded it before this page came: nothing
 * can be read or stored here any more. What was being written stays readable behind it.
 */
export function ClosedTabCover() {
  const isClosed = useSyncExternalStore(onDatabaseClosed, isDatabaseClosed);
  const [isReloading, setReloading] = useState(false);
  const dialog = useRef<HTMLDialogElement>(null);
  useEffect(() => {
    if (isClosed) dialog.current?.showModal();
  }, [isClosed]);
  if (!isClosed) return null;

  async function reload() {
    setReloading(true);
    // The worker of an older build would bring back a page that can't open the database.
    await applyWaitingWorker().catch(() => undefined);
    location.reload();
  }

  return (
    <dialog
      ref={dialog}
      role="alertdialog"
      aria-labelledby="closed-tab"
      // A browser lets Escape through sooner or later.
      onClose={() => dialog.current?.showModal()}
      className="m-auto max-w-xs rounded-xl bg-sheet p-6 text-center text-foreground shadow-sheet backdrop:bg-scrim"
    >
      <p id="closed-tab" className="mb-5 font-semibold">
        دورویک در صفحه‌ی دیگری تغییر کرده است؛ برای ادامه، این صفحه را دوباره بارگذاری کن.
      </p>
      <Button className="w-full" busy={isReloading} onClick={reload}>
        <RefreshCw />
        بارگذاری دوباره
      </Button>
    </dialog>
  );
}
