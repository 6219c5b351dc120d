import { Wifi, WifiOff } from "lucide-react";
import { useEffect, useState } from "react";
import { cn } from "@/shell/controls/cn";
import { useOnlineStatus } from "@/shell/use-online-status";
import { Toast } from "./toast";

const SHOWN_MS = 3000;

/** Tells each time the connection goes or comes back. */
export function ConnectivityToast() {
  const isOnline = useOnlineStatus();
  const [told, setTold] = useState({ isOnline, isNews: false, isShown: false });
  if (told.isOnline !== isOnline) setTold({ isOnline, isNews: true, isShown: true });

  useEffect(() => {
    if (!told.isShown) return;
    const timer = setTimeout(() => setTold({ ...told, isShown: false }), SHOWN_MS);
    return () => clearTimeout(timer);
  }, [told]);

  if (!told.isNews) return null;
  const Icon = told.isOnline ? Wifi : WifiOff;
  return (
    <Toast
      className={cn(
        // Above the others, where it keeps its room unseen while it fades.
        "order-first",
        told.isOnline && "bg-success text-on-success",
        !told.isShown && "invisible translate-y-2 opacity-0",
      )}
    >
      <Icon aria-hidden />
      {told.isOnline ? "اتصال برقرار شد" : "اینترنت قطع شد — داده‌ها آفلاین ذخیره می‌شوند"}
    </Toast>
  );
}
