import { useState } from "react";
import { buildEndOfDayRows, type EndOfDayRow } from "@/lessons/end-of-day-rows";
import { lessonTodayService, type TeachingTodayData } from "@/lessons/lesson-today-service";
import { useWrite } from "@/shell/use-write";
import { repositories } from "@/store/repositories/repositories";

/** Closing the day, from the button to the message at the end. */
export function useEndOfDay() {
  const { isBusy, error, run } = useWrite();
  const [isOpen, setOpen] = useState(false);
  const [rows, setRows] = useState<readonly EndOfDayRow[]>([]);
  const [hasFailed, setFailed] = useState(false);
  /** How many lessons were recorded with the closing; absent while the day is open. */
  const [recordedCount, setRecordedCount] = useState<number>();

  return {
    isOpen,
    rows,
    recordedCount,
    isSubmitting: isBusy,
    // An error of an earlier opening is old.
    error: hasFailed ? error : undefined,

    open(day: TeachingTodayData, recordedIds: ReadonlySet<string>) {
      setRows(buildEndOfDayRows(day.lessons, recordedIds));
      setFailed(false);
      setRecordedCount(undefined);
      setOpen(true);
    },

    close: () => setOpen(false),

    async confirm({ classroomId, date }: TeachingTodayData, subjectIds: readonly string[]) {
      const batch = rows.filter((row) => subjectIds.includes(row.subjectId));
      let count = 0;
      const isClosed = await run(async () => {
        await lessonTodayService.recordEndOfDayBatch(classroomId, batch);
        // What an earlier, failed attempt has recorded counts too.
        const records = await repositories.lessonRecord.getByClassroomAndDate(classroomId, date);
        const recordedIds = new Set(records.map((record) => record.subjectId));
        count = rows.filter((row) => row.kind === "tickable" && recordedIds.has(row.subjectId)).length;
        await lessonTodayService.markDayEnded(date, classroomId);
      }, "خطا در ثبت دسته‌جمعی");
      setFailed(!isClosed);
      if (!isClosed) return;
      setRecordedCount(count);
      setOpen(false);
    },
  };
}
