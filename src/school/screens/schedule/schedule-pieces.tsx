import { TriangleAlert } from "lucide-react";
import { Notice } from "@/shell/controls/notice";
import type { WeekParity } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import type { ScheduleCell } from "@/store/rules/school-schedule";
import { TEACHER_WEEK_DAYS } from "@/timetable/model/teacher-week";
import type { AcceptScheduleMode, SlotChange } from "../../link/schedule-plan";
import type { SchedulePreview } from "../../link/schedule-preview";
import { AcceptChoiceCard } from "../accept/accept-choice-card";

type Names = SchedulePreview["subjectNames"];

const MODES: readonly { mode: AcceptScheduleMode; title: string; body: string }[] = [
  {
    mode: "add",
    title: "بیفزا",
    body: "زنگ‌های خالی از برنامه‌ی مدرسه پر می‌شوند؛ زنگی که خودت پر کرده‌ای همان می‌ماند.",
  },
  {
    mode: "replace",
    title: "جایگزین کن",
    body: "برنامه‌ی این کلاس دقیقاً برنامه‌ی مدرسه می‌شود؛ جلسه‌های فعلی همین کلاس برداشته می‌شوند.",
  },
  {
    mode: "keep",
    title: "برنامه‌ی خودم بماند",
    body: "برنامه‌ی تو دست نمی‌خورد. هر وقت مدرسه برنامه را عوض کند، کارتش را می‌بینی.",
  },
];

/** A school's timetable, a line for each day. */
export function ScheduleCellList({ cells, names }: { cells: readonly ScheduleCell[]; names: Names }) {
  return (
    <ul className="grid gap-1 text-sm">
      {TEACHER_WEEK_DAYS.map(({ dayOfWeek, dayName }) => {
        const lessons = cells
          .filter((cell) => cell.dayOfWeek === dayOfWeek)
          .sort((a, b) => a.lessonOrder - b.lessonOrder)
          .map(
            ({ lessonOrder, subjectId, weekParity }) =>
              `زنگ ${toPersianDigits(lessonOrder)} ${subjectText(names, subjectId)}${weekSuffix(weekParity)}`,
          );
        return (
          lessons.length > 0 && (
            <li key={dayOfWeek}>
              <b className="font-semibold">{dayName}: </b>
              {lessons.join("، ")}
            </li>
          )
        );
      })}
    </ul>
  );
}

interface ScheduleModePickerProps {
  mode: AcceptScheduleMode;
  onMode: (mode: AcceptScheduleMode) => void;
  disabled: boolean;
}

export function ScheduleModePicker({ mode, onMode, disabled }: ScheduleModePickerProps) {
  return (
    <div role="radiogroup" aria-label="برنامه‌ی هفتگی مدرسه چطور ثبت شود؟" className="grid gap-2">
      {MODES.map((option) => (
        <AcceptChoiceCard
          key={option.mode}
          name="accept-schedule"
          checked={option.mode === mode}
          onSelect={() => onMode(option.mode)}
          title={option.title}
          body={option.body}
          disabled={disabled}
        />
      ))}
    </div>
  );
}

/** What a plan does to the teacher's timetable. `change` is for one that the school has changed later. */
export function SchedulePlanView({
  preview,
  change = false,
}: {
  preview: SchedulePreview;
  change?: boolean;
}) {
  const { plan, conflicts, subjectNames: names } = preview;
  const count = plan.targets.length;
  return (
    <div className="grid gap-2.5 text-sm">
      <p>
        {count === 0
          ? "در برنامه‌ی تو چیزی عوض نمی‌شود."
          : `${toPersianDigits(count)} زنگ در برنامه‌ی تو ${change ? "عوض" : "ثبت"} می‌شود.`}
      </p>
      {change && <Lines lines={plan.written.map((slot) => changeLine(names, slot))} />}
      {plan.overridesMine.length > 0 && (
        <Notice tone="warning" role="alert">
          این زنگ‌ها را خودت عوض کرده بودی؛ با «اعمال» برنامه‌ی مدرسه می‌نشیند:
          <Lines lines={plan.overridesMine.map((slot) => changeLine(names, slot))} />
        </Notice>
      )}
      {plan.keptMine.length > 0 && (
        <Notice tone="neutral">
          جلسه‌ی خودت در این زنگ‌ها می‌ماند:
          <Lines lines={plan.keptMine.map((slot) => keptLine(names, slot))} />
        </Notice>
      )}
      {conflicts.length > 0 && (
        <Notice tone="warning" role="alert" icon={TriangleAlert}>
          تداخل با کلاس‌های دیگرت (باز هم ثبت می‌شود):
          <Lines
            lines={conflicts.map((slot) => `${slotLabel(slot)} با «${slot.otherClasses.join("»، «")}»`)}
          />
        </Notice>
      )}
    </div>
  );
}

function Lines({ lines }: { lines: readonly string[] }) {
  return (
    lines.length > 0 && (
      <ul className="grid gap-0.5">
        {lines.map((line) => (
          <li key={line}>{line}</li>
        ))}
      </ul>
    )
  );
}

function changeLine(names: Names, slot: SlotChange): string {
  const textOf = (id: string) => (id ? subjectText(names, id) : "خالی");
  return `${slotLabel(slot)}${weekSuffix(slot.week)}: ${textOf(slot.from)} ⇐ ${textOf(slot.to)}`;
}

function keptLine(names: Names, slot: SlotChange): string {
  const school = slot.to ? `؛ مدرسه: ${subjectText(names, slot.to)}` : "؛ مدرسه این جلسه را برداشته";
  return `${slotLabel(slot)}${weekSuffix(slot.week)}: ${subjectText(names, slot.from)}${school}`;
}

function slotLabel({ dayOfWeek, lessonOrder }: { dayOfWeek: number; lessonOrder: number }): string {
  const day = TEACHER_WEEK_DAYS.find((each) => each.dayOfWeek === dayOfWeek);
  return `${day?.dayName ?? `روز ${toPersianDigits(dayOfWeek)}`}، زنگ ${toPersianDigits(lessonOrder)}`;
}

function subjectText(names: Names, id: string): string {
  return names.get(id) || "درس نامشخص";
}

function weekSuffix(week: WeekParity | "every" | null): string {
  if (week === "odd") return " (هفته‌ی فرد)";
  return week === "even" ? " (هفته‌ی زوج)" : "";
}
