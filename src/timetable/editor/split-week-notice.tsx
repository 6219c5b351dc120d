import { Info } from "lucide-react";
import { Notice } from "@/shell/controls/notice";
import type { Subject } from "@/store/core/records";
import { paritySplitNotes } from "@/timetable/model/weekly-count-warnings";
import { formatSessionsFa, WEEK_LABEL } from "@/timetable/model/weekly-hours";
import { SubjectLine } from "./subject-line";

/** For a timetable of one week: the subjects that officially need two. */
export function SplitWeekNotice({ subjects, grade }: { subjects: readonly Subject[]; grade: number }) {
  const notes = paritySplitNotes(subjects, grade);
  if (notes.length === 0) return null;
  return (
    <Notice tone="info" icon={Info}>
      <p className="font-bold">درس هفته‌درمیان — برنامه‌ی رسمی این پایه</p>
      <ul className="text-xs">
        {notes.map(({ id, name, odd, even }) => (
          <SubjectLine key={id} color={subjects.find((subject) => subject.id === id)?.color}>
            {name} — {WEEK_LABEL.odd} {formatSessionsFa(odd)} جلسه · {WEEK_LABEL.even}{" "}
            {formatSessionsFa(even)} جلسه — سوئیچ هفته‌درمیان را روشن کن
          </SubjectLine>
        ))}
      </ul>
    </Notice>
  );
}
