import { RefreshCw } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { Button } from "@/shell/controls/button";
import { onDatabaseClosed } from "@/store/core/db";

/**
 * Covers the page once another tab deletes or upgrades the database: nothing can be read or stored here any more.
 * What was being written stays readable behind it.
 */
export function ClosedTabCover() {
  const [isClosed, setClosed] = useState(false);
  useEffect(() => onDatabaseClosed(() => setClosed(true)), []);
  const dialog = useRef<HTMLDialogElement>(null);
  useEffect(() => {
    if (isClosed) dialog.current?.showModal();
  }, [isClosed]);
  if (!isClosed) return null;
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
      <Button className="w-full" onClick={() => location.reload()}>
        <RefreshCw />
        بارگذاری دوباره
      </Button>
    </dialog>
  );
}
