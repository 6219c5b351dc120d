import { CalendarPlus, CircleCheck } from "lucide-react";
import { useEffect, useEffectEvent, useId, useState } from "react";
import { NoStudentsState } from "@/roster/no-students-state";
import { getActiveClassroomId } from "@/shell/classroom/active-classroom";
import { usePendingWork } from "@/shell/classroom/use-pending-work";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { FieldLabel, labelClass } from "@/shell/controls/field";
import { fieldClass } from "@/shell/controls/input";
import { PersianDatePicker } from "@/shell/controls/persian-date-picker";
import { TextField } from "@/shell/controls/text-field";
import { useLiveQuery } from "@/shell/use-live-query";
import { useWrite } from "@/shell/use-write";
import type { Student } from "@/store/core/records";
import { TeacherError } from "@/store/core/teacher-error";
import { repositories } from "@/store/repositories/repositories";
import { fullNameOf } from "@/store/rules/student-names";
import { toggled } from "@/store/rules/toggled";

const CLOSE_AFTER_MS = 700;

interface ParentMeetingFormProps {
  isShown: boolean;
  presetStudentId?: string;
  onDone: () => void;
}

export function ParentMeetingForm({ isShown, presetStudentId, onDone }: ParentMeetingFormProps) {
  const id = useId();
  // Where it can't be read the placeholder stays: that is no empty class.
  const { data: roster } = useLiveQuery(readRoster, [presetStudentId]);
  const [chosen, setSelected] = useState<readonly string[]>(presetStudentId ? [presetStudentId] : []);
  // Whom another tab has deleted meanwhile is no longer among them.
  const selected = chosen.filter(
    (id) => id === presetStudentId || !roster || roster.some((student) => student.id === id),
  );
  const [date, setDate] = useState("");
  const [topic, setTopic] = useState("");
  const [outcome, setOutcome] = useState("");
  const [followUp, setFollowUp] = useState("");
  const [followUpDate, setFollowUpDate] = useState("");
  const { isBusy, error, run } = useWrite();
  const [isSaved, setSaved] = useState(false);
  const hasInput = selected.length > 0 || topic.trim() !== "";
  usePendingWork(isShown && !isSaved && hasInput, "parent-meeting-sheet", "جلسه‌ی والدین ثبت‌نشده");

  const missing = [
    selected.length === 0 && "دانش‌آموز",
    !date && "تاریخ",
    !topic.trim() && "موضوع",
    !outcome.trim() && "نتیجه",
  ].filter((item) => item !== false);
  const areAllSelected = roster?.every((student) => selected.includes(student.id));

  async function save() {
    if (missing.length > 0) return;
    const isStored = await run(async () => {
      const classroomId = await classroomOf(presetStudentId);
      if (!classroomId) throw new TeacherError("کلاس یافت نشد");
      await repositories.parentMeeting.create({
        classroomId,
        studentIds: [...selected],
        date,
        topic: topic.trim(),
        outcome: outcome.trim(),
        ...(followUp.trim() && { followUp: followUp.trim(), ...(followUpDate && { followUpDate }) }),
      });
    }, "خطا در ذخیره");
    if (isStored) setSaved(true);
  }

  const close = useEffectEvent(onDone);
  useEffect(() => {
    if (!isSaved) return;
    const timer = setTimeout(close, CLOSE_AFTER_MS);
    return () => clearTimeout(timer);
  }, [isSaved]);

  if (isSaved) {
    return (
      <div role="status" className="grid justify-items-center gap-3 py-12 font-bold text-lg">
        <CircleCheck aria-hidden className="size-12 text-success-foreground" />
        جلسه ثبت شد
      </div>
    );
  }
  return (
    <div className="grid gap-4">
      <fieldset className="grid min-w-0 gap-2" aria-labelledby={`${id}-students`}>
        <div className="flex items-center justify-between gap-2">
          <span id={`${id}-students`} className={labelClass}>
            دانش‌آموز(ان) — جلسه‌ی گروهی هم یک رکورد است
          </span>
          {roster && roster.length > 1 && (
            <Button
              variant="text"
              className="flex-none text-sm"
              onClick={() => setSelected(areAllSelected ? [] : roster.map((student) => student.id))}
            >
              {areAllSelected ? "لغو انتخاب همه" : "انتخاب همه"}
            </Button>
          )}
        </div>
        {!roster && <div className="skeleton h-11" />}
        {roster?.length === 0 && <NoStudentsState compact purpose="ثبت جلسه با اولیا" />}
        {roster && roster.length > 0 && (
          // The cut through a row shows that the list goes on.
          <div ref={showChosen} className="relative flex max-h-54 flex-wrap gap-2 overflow-y-auto py-0.5">
            {roster.map((student) => (
              <button
                key={student.id}
                type="button"
                aria-pressed={selected.includes(student.id)}
                onClick={() => setSelected(toggled(selected, student.id))}
                className="chip press touch-area wrap-anywhere"
              >
                {fullNameOf(student)}
              </button>
            ))}
          </div>
        )}
      </fieldset>
      <PersianDatePicker
        label="تاریخ جلسه"
        placeholder="تاریخ را انتخاب کن"
        value={date}
        onChange={setDate}
      />
      <TextField
        label="موضوع جلسه"
        placeholder="مثلاً غیبت‌های مکرر"
        value={topic}
        onChange={(event) => setTopic(event.target.value)}
      />
      <div className="grid gap-1.5">
        <FieldLabel htmlFor={`${id}-outcome`}>نتیجه / تصمیم</FieldLabel>
        <textarea
          id={`${id}-outcome`}
          rows={3}
          placeholder="چه تصمیمی گرفته شد؟"
          className={cn(fieldClass, "field-sizing-content min-h-24 resize-none")}
          value={outcome}
          onChange={(event) => setOutcome(event.target.value)}
        />
      </div>
      <div className="grid gap-3 rounded-lg bg-muted p-3">
        <TextField
          label="پیگیری (اختیاری)"
          placeholder="مثلاً تماس دوباره با پدر"
          value={followUp}
          onChange={(event) => setFollowUp(event.target.value)}
        />
        {followUp.trim() && (
          <PersianDatePicker
            label="سررسید پیگیری"
            placeholder="کی؟"
            value={followUpDate}
            onChange={setFollowUpDate}
          />
        )}
      </div>
      {error && <ErrorBanner>{error}</ErrorBanner>}
      {missing.length > 0 && (
        <p id={`${id}-missing`} className="text-muted-foreground text-sm">
          برای ثبت، این‌ها را کامل کن: {missing.join("، ")}
        </p>
      )}
      <Button
        size="lg"
        className="w-full"
        busy={isBusy}
        disabled={missing.length > 0}
        aria-describedby={missing.length > 0 ? `${id}-missing` : undefined}
        onClick={save}
      >
        <CalendarPlus aria-hidden />
        {isBusy ? "در حال ذخیره..." : "ثبت جلسه"}
      </Button>
    </div>
  );
}

/** Whoever was chosen before the sheet opened may stand far down the list. */
function showChosen(list: HTMLElement | null) {
  const chip = list?.querySelector<HTMLElement>("[aria-pressed=true]");
  if (list && chip) list.scrollTop = chip.offsetTop - (list.clientHeight - chip.offsetHeight) / 2;
}

/** From a profile the meeting belongs to that student's classroom, whichever is active. */
async function classroomOf(studentId: string | undefined): Promise<string | undefined> {
  if (!studentId) return getActiveClassroomId();
  return (await repositories.student.getById(studentId))?.classroomId;
}

/** The active students among whom the teacher chooses. */
async function readRoster(presetStudentId: string | undefined): Promise<readonly Student[]> {
  const classroomId = await classroomOf(presetStudentId);
  const students = classroomId ? await repositories.student.getByClassroomId(classroomId) : [];
  return students.filter((student) => student.isActive);
}
