import { CloudOff } from "lucide-react";
import { Button } from "@/shell/controls/button";
import { EmptyState } from "@/shell/controls/empty-state";

/** Stands in for a page that can't be drawn or whose script can't be had. */
export function AppErrorPage({ onRetry }: { onRetry: () => void }) {
  return (
    <div className="grid min-h-[70vh] place-content-center">
      <EmptyState icon={CloudOff} tone="sun" heading="h1" title="خطایی رخ داده است">
        <Button variant="outline" className="mt-3" onClick={onRetry}>
          تلاش مجدد
        </Button>
      </EmptyState>
    </div>
  );
}
