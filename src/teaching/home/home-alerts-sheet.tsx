import { ArrowLeft, TriangleAlert } from "lucide-react";
import { Link } from "wouter";
import { Button } from "@/shell/controls/button";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { useWrite } from "@/shell/use-write";
import { dismissChapterAlert } from "./chapter-alerts";
import type { HomeAlert } from "./home-today-data";

const ALERT_ACTION_LABELS: Readonly<Record<HomeAlert["type"], string>> = {
  behind: "رفتن به برنامه و پیشرفت",
  topicEnd: "رفتن به کاربرگ‌های این فصل",
  chapterEnd: "رفتن به آزمون مدادکاغذی این فصل",
};

interface HomeAlertsSheetProps {
  open: boolean;
  alerts: readonly HomeAlert[];
  onClose: () => void;
}

export function HomeAlertsSheet({ open, alerts, onClose }: HomeAlertsSheetProps) {
  async function dismiss(id: string) {
    const isLast = alerts.length === 1;
    await dismissChapterAlert(id);
    if (isLast) onClose();
  }

  return (
    <ResponsiveSheet open={open} onClose={onClose} title="هشدارها و یادآوری‌ها">
      <ul className="grid gap-3">
        {alerts.map((alert) => (
          <HomeAlertRow key={alert.id} alert={alert} onDismiss={dismiss} />
        ))}
      </ul>
    </ResponsiveSheet>
  );
}

interface HomeAlertRowProps {
  alert: HomeAlert;
  onDismiss: (id: string) => Promise<void>;
}

export function HomeAlertRow({ alert, onDismiss }: HomeAlertRowProps) {
  const { isBusy, error, run } = useWrite();
  const { id, type, message, href, dismissible } = alert;
  return (
    <li className="overflow-clip rounded-md border border-line">
      <Link href={href} className="block -outline-offset-3 active:bg-muted">
        <span className="flex items-start gap-2.5 px-4 py-3 font-medium">
          <TriangleAlert aria-hidden className="mt-0.5 text-warning-foreground" />
          {message}
        </span>
        <span className="flex items-center justify-between gap-2 px-4 pb-3 font-semibold text-primary-ink text-sm">
          {ALERT_ACTION_LABELS[type]}
          <ArrowLeft aria-hidden />
        </span>
      </Link>
      {dismissible && (
        <div className="flex items-center justify-between gap-2 border-line border-t py-1 ps-4 pe-1.5">
          <p role="status" className="text-muted-foreground text-xs">
            {error ?? "اگر رد کنی، برای این فصل دیگر نمی‌آید"}
          </p>
          <Button
            variant="ghost"
            size="sm"
            busy={isBusy}
            onClick={() =>
              void run(
                () => onDismiss(id),
                () => "ذخیره نشد؛ دوباره بزن",
              )
            }
          >
            رد کردن
          </Button>
        </div>
      )}
    </li>
  );
}
