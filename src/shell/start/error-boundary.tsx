import type { ReactNode } from "react";
import { crashReportService } from "@/shell/server/crash-report-service";
import { CatchErrors } from "./catch-errors";
import { FailureScreen } from "./failure-screen";

/** The last resort, around everything: what isn't caught below it would leave an empty screen. */
export function ErrorBoundary({ children }: { children: ReactNode }) {
  return (
    <CatchErrors
      onError={(error) => {
        console.error("[ErrorBoundary]", error);
        crashReportService.capture(error, "render");
      }}
      fallback={(error) => (
        <FailureScreen>
          {(error instanceof Error && error.message) || "خطای غیرمنتظره‌ای رخ داد"}
        </FailureScreen>
      )}
    >
      {children}
    </CatchErrors>
  );
}
