import { useEffect, useState } from "react";
import type { Classroom } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import type { SchoolSchedule } from "@/store/rules/school-schedule";
import { type AcceptScheduleMode, DEFAULT_ACCEPT_MODE } from "../../link/schedule-plan";
import { previewAcceptSchedule, type SchedulePreview } from "../../link/schedule-preview";
import { ScheduleCellList, ScheduleModePicker, SchedulePlanView } from "./schedule-pieces";

interface AcceptSchedulePanelProps {
  schedule: SchoolSchedule;
  /** May still have to be made. */
  target: Classroom;
  /** Last year's classroom, if it ends with the acceptance: nothing clashes with it. */
  endingId?: string;
  mode: AcceptScheduleMode;
  onMode: (mode: AcceptScheduleMode) => void;
  busy: boolean;
}

/** The school's timetable in an offer. The teacher is asked about it only where it meets lessons of her own. */
export function AcceptSchedulePanel({
  schedule,
  target,
  endingId,
  mode,
  onMode,
  busy,
}: AcceptSchedulePanelProps) {
  const [preview, setPreview] = useState<SchedulePreview>();
  const [asks, setAsks] = useState<boolean>();

  useEffect(() => {
    let isCurrent = true;
    previewAcceptSchedule(schedule, mode, target, undefined, endingId).then(
      (next) => isCurrent && setPreview(next),
      // The offer can be accepted without it.
      () => undefined,
    );
    return () => {
      isCurrent = false;
    };
  }, [schedule, mode, target, endingId]);

  // Whatever mode is chosen by now: what could clash is told by filling the empty lessons.
  useEffect(() => {
    let isCurrent = true;
    previewAcceptSchedule(schedule, DEFAULT_ACCEPT_MODE, target, undefined, endingId).then(
      ({ hasOwnSessions, conflicts }) => isCurrent && setAsks(hasOwnSessions || conflicts.length > 0),
      () => undefined,
    );
    return () => {
      isCurrent = false;
    };
  }, [schedule, target, endingId]);

  if (!schedule.cells.length) return null;
  return (
    <section className="grid gap-2.5">
      <h3 className="font-semibold">
        {`برنامه‌ی هفتگی از مدرسه (${toPersianDigits(schedule.cells.length)} جلسه)`}
      </h3>
      {preview && <ScheduleCellList cells={schedule.cells} names={preview.subjectNames} />}
      {asks && <ScheduleModePicker mode={mode} onMode={onMode} disabled={busy} />}
      {asks && preview && <SchedulePlanView preview={preview} />}
      {asks === false && (
        <p className="text-muted-foreground text-sm">
          با پذیرش، همین برنامه در برنامه‌ی هفتگی‌ات ثبت می‌شود و لازم نیست دوباره بچینی.
        </p>
      )}
    </section>
  );
}
