import { Archive, ChevronLeft, History } from "lucide-react";
import { useEffect, useState } from "react";
import { Link } from "wouter";
import { linkTo } from "@/shell/addresses";
import type { PerformanceLevel } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import { gradeOrdinalFa } from "@/store/rules/grades";
import { loadPreviousYears, type PreviousYearEntry } from "./previous-years";

const LEVEL_WORDS: readonly { level: PerformanceLevel; word: string }[] = [
  { level: "veryGood", word: "خیلی خوب" },
  { level: "good", word: "خوب" },
  { level: "acceptable", word: "قابل قبول" },
  { level: "needsEffort", word: "نیاز به تلاش" },
];

/** Leads to what other school years hold of the same person. Give each student a section of its own. */
export function PreviousYearsSection({ studentId }: { studentId: string }) {
  const [years, setYears] = useState<readonly PreviousYearEntry[]>([]);
  useEffect(() => {
    let isCurrent = true;
    loadPreviousYears(studentId).then(
      (entries) => isCurrent && setYears(entries),
      // The page is complete without them.
      () => {},
    );
    return () => {
      isCurrent = false;
    };
  }, [studentId]);

  if (years.length === 0) return null;
  return (
    <section className="grid gap-2">
      <h2 className="mt-2 px-1 font-bold text-lg">سال‌های قبل</h2>
      <ul className="card rows overflow-hidden [--rule-start:52px]">
        {years.map((year) => (
          <li key={year.studentId}>
            <YearLink year={year} />
          </li>
        ))}
      </ul>
      <p className="px-1 text-muted-foreground text-xs">فقط‌خواندنی؛ سابقه‌ی هر سال در کلاس همان سال می‌ماند.</p>
    </section>
  );
}

function YearLink({ year }: { year: PreviousYearEntry }) {
  const Icon = year.archived ? Archive : History;
  return (
    <Link
      href={linkTo("/student", { id: year.studentId })}
      className="flex items-center gap-3 px-4 py-3 -outline-offset-3 active:bg-muted"
    >
      <Icon aria-hidden className="text-primary-ink" />
      <span className="grid min-w-0 flex-1 gap-0.5 text-muted-foreground text-xs">
        <span className="font-semibold text-base text-foreground">
          {year.classroomName} — پایه‌ی {gradeOrdinalFa(year.grade)}، {year.academicYear}
        </span>
        <span>{attendanceLine(year.attendance)}</span>
        <span>{assessmentLine(year.assessments)}</span>
      </span>
      <ChevronLeft aria-hidden className="text-muted-foreground" />
    </Link>
  );
}

function attendanceLine({ present, absent, late }: PreviousYearEntry["attendance"]): string {
  if (present + absent + late === 0) return "حضور ثبت نشده";
  return toPersianDigits(`حاضر ${present}، غایب ${absent}، تأخیر ${late}`);
}

function assessmentLine({ total, byLevel }: PreviousYearEntry["assessments"]): string {
  if (total === 0) return "ارزیابی ثبت نشده";
  const counts = LEVEL_WORDS.filter(({ level }) => byLevel[level] > 0).map(
    ({ level, word }) => `${byLevel[level]} ${word}`,
  );
  return toPersianDigits(`${total} ارزیابی: ${counts.join("، ")}`);
}
