import { Wifi, WifiOff } from "lucide-react";
import { useEffect, useState } from "react";
import { createPortal } from "react-dom";
import { cn } from "@/shell/controls/cn";
import { useOnlineStatus } from "@/shell/use-online-status";
import { Toast } from "./toast";

const SHOWN_MS = 3000;

/** Tells each time the connection goes or comes back, also over an open sheet: there the teacher is about to save. */
export function ConnectivityToast() {
  const isOnline = useOnlineStatus();
  const [told, setTold] = useState({ isOnline, isNews: false, isShown: false });
  if (told.isOnline !== isOnline) setTold({ isOnline, isNews: true, isShown: true });

  useEffect(() => {
    if (!told.isShown) return;
    const timer = setTimeout(() => setTold({ ...told, isShown: false }), SHOWN_MS);
    return () => clearTimeout(timer);
  }, [told]);

  const Icon = told.isOnline ? Wifi : WifiOff;
  return createPortal(
    <div role="status" aria-live="polite" className="relative z-90">
      {told.isNews && (
        <Toast
          className={cn(
            "[body:has([data-sync-toast])_&]:mb-16",
            told.isOnline && "bg-success text-on-success",
            !told.isShown && "invisible translate-y-2 opacity-0",
          )}
        >
          <Icon aria-hidden />
          {told.isOnline ? "اتصال برقرار شد" : "اینترنت قطع شد — داده‌ها آفلاین ذخیره می‌شوند"}
        </Toast>
      )}
    </div>,
    document.body,
  );
}
