import { RefreshCw, TriangleAlert } from "lucide-react";
import type { ReactNode } from "react";
import { Button } from "@/shell/controls/button";

export const NOT_OPENED =
  "اطلاعات ذخیره‌شده باز نشد. اگر حافظه‌ی دستگاه پر است، کمی جا باز کن و بعد دوباره بارگذاری کن.";

/** In the place of everything, when nothing can be shown. */
export function FailureScreen({ children }: { children: ReactNode }) {
  return (
    <main className="flex min-h-view flex-col items-center justify-center gap-3 p-6 text-center">
      <span className="empty-orb cat-ember">
        <TriangleAlert />
      </span>
      <h1 className="font-bold text-lg">مشکلی پیش آمد</h1>
      <p className="wrap-anywhere max-w-sm text-muted-foreground text-sm">{children}</p>
      <Button className="mt-2" onClick={() => location.reload()}>
        <RefreshCw />
        بارگذاری مجدد
      </Button>
    </main>
  );
}
