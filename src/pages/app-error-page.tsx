import { Button } from "@/shell/controls/button";

/** Stands in for a page that can't be drawn or whose script can't be had. */
export function AppErrorPage({ onRetry }: { onRetry: () => void }) {
  return (
    <div className="flex min-h-[70dvh] flex-col items-center justify-center gap-4 p-6 text-center">
      <h1 className="font-bold text-lg">خطایی رخ داده است</h1>
      <Button variant="outline" onClick={onRetry}>
        تلاش مجدد
      </Button>
    </div>
  );
}
