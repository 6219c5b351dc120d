import { RefreshCw, TriangleAlert } from "lucide-react";
import type { ReactNode } from "react";
import { Button } from "@/shell/controls/button";
import { crashReportService } from "@/shell/server/crash-report-service";
import { CatchErrors } from "./catch-errors";

/** The last resort, around everything: what isn't caught below it would leave an empty screen. */
export function ErrorBoundary({ children }: { children: ReactNode }) {
  return (
    <CatchErrors
      onError={(error) => {
        console.error("[ErrorBoundary]", error);
        crashReportService.capture(error, "render");
      }}
      fallback={(error) => (
        <main className="flex min-h-dvh flex-col items-center justify-center gap-3 p-6 text-center">
          <span className="empty-orb cat-ember">
            <TriangleAlert />
          </span>
          <h1 className="font-bold text-lg">مشکلی پیش آمد</h1>
          <p className="wrap-anywhere max-w-sm text-muted-foreground text-sm">
            {(error instanceof Error && error.message) || "خطای غیرمنتظره‌ای رخ داد"}
          </p>
          <Button className="mt-2" onClick={() => location.reload()}>
            <RefreshCw />
            بارگذاری مجدد
          </Button>
        </main>
      )}
    >
      {children}
    </CatchErrors>
  );
}
