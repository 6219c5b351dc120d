import { currentTime } from "@/platform/clock";
import { PersianDatePicker } from "@/shell/controls/persian-date-picker";
import { RadioChipGroup } from "@/shell/controls/radio-chip-group";
import { formatDateShort, getTodayString } from "@/store/rules/dates";
import { calendarService } from "@/store/rules/school-calendar";
import { weekdayLabel } from "../homework-due-dates";
import { homeworkDueDateLimit } from "./homework-due-date-limit";

/** The subject's next lesson, no date, or one that she has picked. */
export type DueChoice = "default" | "none" | { date: string };

export function dueDateOf(due: DueChoice, preferredDueDate: string | undefined): string | undefined {
  if (due === "none") return undefined;
  return due === "default" ? (preferredDueDate ?? calendarService.getNextSchoolDay()) : due.date;
}

interface DueDateChoiceProps {
  due: DueChoice;
  onDue: (due: DueChoice) => void;
  preferredDueDate: string | undefined;
}

export function DueDateChoice({ due, onDue, preferredDueDate }: DueDateChoiceProps) {
  const picked = typeof due === "object" ? due.date : "";
  return (
    <div className="grid gap-3">
      <RadioChipGroup
        label="مهلت تحویل:"
        options={[
          { value: "default", label: defaultLabel(preferredDueDate) },
          { value: "none", label: "بدون مهلت" },
          ...(picked ? [{ value: picked, label: formatDateShort(picked) }] : []),
        ]}
        value={picked || String(due)}
        onChange={(value) => onDue(value === "default" || value === "none" ? value : { date: value })}
      />
      <PersianDatePicker
        label="مهلت تحویل تکلیف"
        min={getTodayString()}
        max={homeworkDueDateLimit(currentTime())}
        value={picked}
        onChange={(date) => onDue(date ? { date } : "default")}
      />
    </div>
  );
}

function defaultLabel(preferredDueDate: string | undefined): string {
  if (!preferredDueDate) return `${formatDateShort(calendarService.getNextSchoolDay())} (روز کاری بعد)`;
  return `${weekdayLabel(preferredDueDate)} ${formatDateShort(preferredDueDate)} (روز برگزاری)`;
}
