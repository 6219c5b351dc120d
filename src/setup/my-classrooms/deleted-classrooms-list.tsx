import { ChevronDown } from "lucide-react";
import { useId, useRef, useState } from "react";
import { currentTime } from "@/platform/clock";
import { Button } from "@/shell/controls/button";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { ActionError } from "@/shell/controls/field";
import { useLiveStore } from "@/shell/use-live-store";
import { useToday } from "@/shell/use-today";
import { useWrite } from "@/shell/use-write";
import { createLiveQueryStore } from "@/store/core/live-query-store";
import type { Classroom } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import {
  type DeletedClassroom,
  deleteErrorText,
  listDeletedClassrooms,
  restoreDeletedClassroom,
} from "./classroom-deletion";

export const deletedClassroomsStore = createLiveQueryStore<readonly DeletedClassroom[]>({
  fetch: () => listDeletedClassrooms(currentTime()),
  fallback: [],
  fingerprint: (entries) =>
    entries
      .map(({ classroom, students, attendanceDays, daysLeft }) =>
        [classroom.id, classroom.version, students, attendanceDays, daysLeft].join(),
      )
      .join(" "),
  errorMessage: "خطا در بارگذاری اطلاعات",
});

export function DeletedClassroomsList() {
  const { data: entries, error: readError } = useLiveStore(deletedClassroomsStore, useToday());
  const [isOpen, setOpen] = useState(false);
  const [restoringId, setRestoringId] = useState<string>();
  const [message, setMessage] = useState<string>();
  const { isBusy, error, run } = useWrite();
  const list = useId();
  const status = useRef<HTMLParagraphElement>(null);

  async function restore({ id, name }: Classroom) {
    setRestoringId(id);
    setMessage(undefined);
    await run(async () => {
      const count = await restoreDeletedClassroom(id);
      setMessage(count ? `«${name}» با همه‌ی سابقه‌اش برگشت.` : "این کلاس دیگر برگشت‌پذیر نیست.");
      // The pressed button goes with its classroom.
      status.current?.focus({ preventScroll: true });
    }, deleteErrorText);
  }

  if (readError) return <ErrorBanner>{readError}</ErrorBanner>;
  if (!entries.length && !message && !error) return null;
  return (
    <div className="grid gap-1">
      {entries.length > 0 && (
        <button
          type="button"
          aria-expanded={isOpen}
          aria-controls={list}
          className="flex min-h-12 w-full items-center justify-between gap-3 rounded-md px-3 py-1 font-semibold text-muted-foreground text-sm active:bg-muted"
          onClick={() => setOpen(!isOpen)}
        >
          کلاس‌های حذف‌شده ({toPersianDigits(entries.length)})
          <ChevronDown aria-hidden className="fold-chevron" />
        </button>
      )}
      <ul id={list} hidden={!isOpen}>
        {entries.map((entry) => (
          <li key={entry.classroom.id} className="flex min-h-15 items-center gap-3 px-3 py-2">
            <span className="grid min-w-0 flex-1">
              <span className="wrap-anywhere font-semibold leading-relaxed">{entry.classroom.name}</span>
              <span className="text-muted-foreground text-xs">{detailOf(entry)}</span>
            </span>
            <Button
              variant="quiet"
              size="sm"
              busy={isBusy && restoringId === entry.classroom.id}
              disabled={isBusy && restoringId !== entry.classroom.id}
              onClick={() => restore(entry.classroom)}
            >
              برگرداندن
            </Button>
          </li>
        ))}
      </ul>
      <p
        ref={status}
        role="status"
        tabIndex={-1}
        className="rounded-md px-3 font-medium text-sm text-success-foreground empty:absolute"
      >
        {message}
      </p>
      {error && <ActionError>{error}</ActionError>}
    </div>
  );
}

function detailOf({ students, attendanceDays, daysLeft }: DeletedClassroom): string {
  return [
    ...(students ? [`${toPersianDigits(students)} دانش‌آموز`] : []),
    ...(attendanceDays ? [`${toPersianDigits(attendanceDays)} روز حضور`] : []),
    `${toPersianDigits(daysLeft)} روز تا پاک‌شدن`,
  ].join("، ");
}
