import { Archive, History } from "lucide-react";
import { linkTo } from "@/shell/addresses";
import { ListRow } from "@/shell/controls/list-row";
import { SectionHeading } from "@/shell/controls/section-heading";
import { useLiveQuery } from "@/shell/use-live-query";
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
  const { data: years } = useLiveQuery(loadPreviousYears, [studentId]);
  // The page is complete without them, also where they can't be read.
  if (!years?.length) return null;
  return (
    <section className="grid gap-2">
      <SectionHeading>سال‌های قبل</SectionHeading>
      <ul className="card rows [--rule-start:52px]">
        {years.map((year) => (
          <YearRow key={year.studentId} year={year} />
        ))}
      </ul>
      <p className="px-1 text-muted-foreground text-xs">فقط‌خواندنی؛ سابقه‌ی هر سال در کلاس همان سال می‌ماند.</p>
    </section>
  );
}

function YearRow({ year }: { year: PreviousYearEntry }) {
  const Icon = year.archived ? Archive : History;
  return (
    <ListRow
      href={linkTo("/student", { id: year.studentId })}
      mark={<Icon aria-hidden className="text-primary-ink" />}
      title={`${year.classroomName} — پایه‌ی ${gradeOrdinalFa(year.grade)}، ${year.academicYear}`}
      detail={`${attendanceLine(year.attendance)}\n${assessmentLine(year.assessments)}`}
    />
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
