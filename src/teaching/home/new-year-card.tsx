import { CalendarPlus } from "lucide-react";
import { classroomsBehindYear, newYearCardYear } from "@/setup/new-year/behind-year";
import { linkTo } from "@/shell/addresses";
import { useActiveClassroom } from "@/shell/classroom/use-active-classroom";
import { formatAcademicYear } from "@/store/rules/academic-years";
import { toPersianDigits } from "@/store/rules/digits";
import { ReminderCard } from "./reminder-card";

/** Around the start of a school year it invites her to take her classes along. */
export function NewYearCard({ today }: { today: string }) {
  const { classrooms } = useActiveClassroom();
  const year = newYearCardYear(today);
  const [first, ...others] = year ? classroomsBehindYear(classrooms, year) : [];
  if (!year || !first) return null;
  const subject = others.length
    ? `${toPersianDigits(others.length + 1)} کلاس به سال تازه بروند`
    : `«${first.name}» به سال تازه برود`;
  return (
    <ReminderCard
      storageKey={`dorvik-a2-new-year-dismissed:${year}`}
      icon={CalendarPlus}
      href={linkTo("/new-year")}
      title={`سال تحصیلی ${formatAcademicYear(year)} را شروع کن`}
      detail={`${subject}؛ سابقه‌ی امسال دست‌نخورده بایگانی می‌شود`}
    />
  );
}
