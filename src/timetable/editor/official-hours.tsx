import { Fold } from "@/shell/controls/fold";
import type { Subject } from "@/store/core/records";
import { isSecondaryGrade } from "@/store/rules/grades";
import { formatSessionsFa, getRequiredSessions, isParitySubject } from "@/timetable/model/weekly-hours";
import { SubjectLine } from "./subject-line";

interface OfficialHoursProps {
  subjects: readonly Subject[];
  grade: number | undefined;
  /** Whether it begins unfolded. */
  open?: boolean;
}

/** The official lessons a week of every subject that has them. */
export function OfficialHours({ subjects, grade, open }: OfficialHoursProps) {
  const isSecondary = isSecondaryGrade(grade);
  const counted = subjects
    .map((subject) => ({
      ...subject,
      official: getRequiredSessions(grade, subject.name, null, subject.branch),
    }))
    .filter(({ official }) => official > 0);
  const ofWeek = (name: string, week: "odd" | "even") =>
    formatSessionsFa(getRequiredSessions(grade, name, week));
  return (
    <Fold
      title={isSecondary ? "ساعت رسمی هر درس در هفته (راهنما)" : "تعداد جلسات مورد نیاز هر درس در هفته"}
      startsOpen={open}
    >
      <ul className="grid grid-cols-2 gap-x-3 gap-y-1 text-sm lg:grid-cols-4">
        {counted.map(({ id, name, color, official }) => (
          <SubjectLine key={id} color={color}>
            {name}:{" "}
            {isParitySubject(grade, name)
              ? `فرد ${ofWeek(name, "odd")} جلسه - زوج ${ofWeek(name, "even")}`
              : formatSessionsFa(official)}{" "}
            {isSecondary ? "ساعت" : "جلسه"}
          </SubjectLine>
        ))}
      </ul>
    </Fold>
  );
}
