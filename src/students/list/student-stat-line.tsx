import { Cake } from "lucide-react";
import type { ReactNode } from "react";
import { BIRTHDAY_HORIZON_DAYS, daysUntilBirthday } from "@/roster/birthdays";
import { cn } from "@/shell/controls/cn";
import type { Student } from "@/store/core/records";
import { gregorianToShamsiDisplay } from "@/store/rules/dates";
import { toPersianDigits } from "@/store/rules/digits";
import { fullNameOf } from "@/store/rules/student-names";
import type { StatMode } from "./student-order";
import type { StudentAttendanceStat } from "./students-page-data";

interface StudentStatLineProps {
  student: Student;
  stat: StudentAttendanceStat | undefined;
  statMode: StatMode;
  today: string;
  onOpenAbsences: (student: Student) => void;
}

/** The figures by which the list is ordered. */
export function StudentStatLine({ student, stat, statMode, today, onOpenAbsences }: StudentStatLineProps) {
  if (statMode === "none") return null;
  if (statMode === "birthdate") return <BirthdateLine birthdate={student.birthdate} today={today} />;
  if (!stat || stat.presentDays + stat.absentDays + stat.lateDays === 0) return null;
  return (
    <Line>
      {statMode === "present" ? (
        <Badge look="badge-success">حاضر {toPersianDigits(stat.presentDays)} روز</Badge>
      ) : (
        <AbsenceBadges student={student} stat={stat} onOpenAbsences={onOpenAbsences} />
      )}
      {stat.lateDays > 0 && (
        <span className="text-muted-foreground text-xs">تأخیر {toPersianDigits(stat.lateDays)}</span>
      )}
    </Line>
  );
}

interface AbsenceBadgesProps {
  student: Student;
  stat: StudentAttendanceStat;
  onOpenAbsences: (student: Student) => void;
}

function AbsenceBadges({ student, stat: { absentDays, absences }, onOpenAbsences }: AbsenceBadgesProps) {
  const excused = absences.filter((row) => row.excused === true).length;
  const unexcused = absences.filter((row) => row.excused === false).length;
  const label = `غایب ${toPersianDigits(absentDays)}`;
  return (
    <>
      {absentDays > 0 ? (
        <button
          type="button"
          aria-label={`جزئیات ${toPersianDigits(absentDays)} غیبت ${fullNameOf(student)}`}
          aria-haspopup="dialog"
          className="badge press touch-area badge-destructive relative z-1"
          onClick={() => onOpenAbsences(student)}
        >
          {label}
        </button>
      ) : (
        <Badge>{label}</Badge>
      )}
      {excused > 0 && <Badge look="badge-success">موجه {toPersianDigits(excused)}</Badge>}
      {unexcused > 0 && <Badge look="badge-destructive">غیرموجه {toPersianDigits(unexcused)}</Badge>}
    </>
  );
}

function BirthdateLine({ birthdate, today }: { birthdate: string | undefined; today: string }) {
  if (!birthdate) {
    return (
      <Line>
        <span className="text-muted-foreground text-xs">تاریخ تولد ثبت نشده — انتهای فهرست</span>
      </Line>
    );
  }
  const daysLeft = daysUntilBirthday(birthdate, today);
  return (
    <Line>
      <Badge>
        <Cake aria-hidden className="size-3.5" />
        {gregorianToShamsiDisplay(birthdate)} · {toPersianDigits(ageOn(today, birthdate))} ساله
      </Badge>
      {daysLeft !== undefined && daysLeft <= BIRTHDAY_HORIZON_DAYS && (
        <Badge look="badge-warning">
          {daysLeft === 0 ? "تولدش امروز" : `تولد ${toPersianDigits(daysLeft)} روز دیگر`}
        </Badge>
      )}
    </Line>
  );
}

function ageOn(today: string, birthdate: string): number {
  const years = Number(today.slice(0, 4)) - Number(birthdate.slice(0, 4));
  return birthdate.slice(4) > today.slice(4) ? years - 1 : years;
}

function Line({ children }: { children: ReactNode }) {
  return <div className="flex flex-wrap items-center gap-1.5 pt-1">{children}</div>;
}

function Badge({ look, children }: { look?: string; children: ReactNode }) {
  return <span className={cn("badge", look)}>{children}</span>;
}
