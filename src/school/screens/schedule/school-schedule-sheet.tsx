import { useEffect, useState } from "react";
import { Button, Spinner } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { useWrite } from "@/shell/use-write";
import {
  applyScheduleChange,
  previewScheduleChange,
  type SchedulePreview,
} from "../../link/schedule-preview";
import type { ScheduleCard } from "../../link/school-cards";
import { schoolSchedules } from "../../link/school-schedules";
import { NOT_STORED } from "../school-refusal";
import { ScheduleCellList, SchedulePlanView } from "./schedule-pieces";

interface SchoolScheduleSheetProps {
  card: ScheduleCard;
  onClose: () => void;
}

export function SchoolScheduleSheet({ card, onClose }: SchoolScheduleSheetProps) {
  const { classroomId, className, organizationName, linkId, next } = card;
  const [preview, setPreview] = useState<SchedulePreview | null>(null);
  const [isUnreadable, setUnreadable] = useState(false);
  const { isBusy, error, run } = useWrite();

  useEffect(() => {
    let isOpen = true;
    previewScheduleChange(classroomId, next).then(
      (read) => isOpen && setPreview(read),
      () => isOpen && setUnreadable(true),
    );
    return () => {
      isOpen = false;
    };
  }, [classroomId, next]);

  async function apply() {
    const isApplied = await run(
      () => applyScheduleChange(classroomId, next),
      () => NOT_STORED,
    );
    if (!isApplied) return;
    schoolSchedules.changed();
    onClose();
  }

  return (
    <ResponsiveSheet open onClose={onClose} title={`برنامه‌ی هفتگی «${className}»`}>
      <div className="wrap-anywhere grid gap-4">
        <p className="text-muted-foreground text-sm">
          {`برنامه‌ی «${organizationName}» برای این کلاس. فقط زنگ‌هایی که مدرسه عوض کرده نوشته می‌شوند؛ جلسه‌هایی که خودت افزوده‌ای دست نمی‌خورند.`}
        </p>
        {preview ? (
          <>
            <div className="rounded-md bg-muted p-3.5">
              <ScheduleCellList cells={next.cells} names={preview.subjectNames} />
              {next.cells.length === 0 && (
                <p className="text-sm">مدرسه همه‌ی جلسه‌های این کلاس را برداشته است.</p>
              )}
            </div>
            <SchedulePlanView preview={preview} change />
          </>
        ) : isUnreadable ? (
          <ActionError>خطا در بارگذاری برنامه‌ی هفتگی</ActionError>
        ) : (
          <Spinner className="size-6 justify-self-center" />
        )}
        {error && <ActionError>{error}</ActionError>}
        <div className="flex gap-2">
          <Button
            variant="secondary"
            className="flex-1"
            disabled={isBusy}
            onClick={() => {
              schoolSchedules.later(linkId, next);
              onClose();
            }}
          >
            بعداً
          </Button>
          <Button className="flex-2" busy={isBusy} disabled={!preview} onClick={apply}>
            اعمال
          </Button>
        </div>
      </div>
    </ResponsiveSheet>
  );
}
