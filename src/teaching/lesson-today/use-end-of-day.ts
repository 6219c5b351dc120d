import { useState } from "react";
import { buildEndOfDayRows, type EndOfDayRow } from "@/lessons/end-of-day-rows";
import { lessonTodayService, type TeachingTodayData } from "@/lessons/lesson-today-service";
import { useWrite } from "@/shell/use-write";
import type { LessonRecord } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { getTodayString } from "@/store/rules/dates";

export interface ClosedDay {
  /** Of the lessons that were recorded with the closing. */
  recordedCount: number;
  /** Whether the day has records at all. */
  hasRecords: boolean;
  /** She may close a day the next morning; the word of it goes with the day on which she did. */
  toldOn: string;
}

/** Closing the day, from the button to the message at the end. */
export function useEndOfDay() {
  const { isBusy, error, run } = useWrite();
  const [isOpen, setOpen] = useState(false);
  const [rows, setRows] = useState<readonly EndOfDayRow[]>([]);
  const [hasFailed, setFailed] = useState(false);
  const [closed, setClosed] = useState<ClosedDay>();

  return {
    isOpen,
    rows,
    closed,
    isSubmitting: isBusy,
    // An error of an earlier opening is old.
    error: hasFailed ? error : undefined,

    open(day: TeachingTodayData, recordedIds: ReadonlySet<string>) {
      setRows(buildEndOfDayRows(day.lessons, recordedIds));
      setFailed(false);
      setClosed(undefined);
      setOpen(true);
    },

    close: () => setOpen(false),

    async confirm({ classroomId, date }: TeachingTodayData, subjectIds: readonly string[]) {
      const batch = rows.filter((row) => subjectIds.includes(row.subjectId));
      let records: readonly LessonRecord[] = [];
      const isClosed = await run(async () => {
        await lessonTodayService.recordEndOfDayBatch(classroomId, batch, date);
        records = await repositories.lessonRecord.getByClassroomAndDate(classroomId, date);
        await lessonTodayService.markDayEnded(date, classroomId);
      }, "خطا در ثبت دسته‌جمعی");
      setFailed(!isClosed);
      if (!isClosed) return;
      // What an earlier, failed attempt has recorded counts too.
      const recordedIds = new Set(records.map((record) => record.subjectId));
      setClosed({
        recordedCount: rows.filter((row) => row.kind === "tickable" && recordedIds.has(row.subjectId)).length,
        hasRecords: records.length > 0,
        toldOn: getTodayString(),
      });
      setOpen(false);
    },
  };
}
