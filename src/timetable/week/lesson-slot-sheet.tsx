import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import type { TeacherWeekData } from "@/timetable/model/teacher-week-data";
import { LessonSlotForm, type LessonSlotTarget } from "./lesson-slot-form";

interface LessonSlotSheetProps {
  /** The sheet is open while there is one. */
  target: LessonSlotTarget | undefined;
  data: TeacherWeekData;
  onClose: () => void;
}

/** Each target starts with a fresh form. */
export function LessonSlotSheet({ target, data, onClose }: LessonSlotSheetProps) {
  return (
    <ResponsiveSheet
      open={target !== undefined}
      onClose={onClose}
      title={target?.mode === "edit" ? "ویرایش جلسه" : "افزودن جلسه"}
    >
      {target && <LessonSlotForm key={keyOf(target)} target={target} data={data} onClose={onClose} />}
    </ResponsiveSheet>
  );
}

function keyOf(target: LessonSlotTarget): string {
  return target.mode === "edit"
    ? `e-${target.entry.scheduleId}`
    : `a-${target.dayOfWeek}-${target.lessonOrder ?? 0}`;
}
