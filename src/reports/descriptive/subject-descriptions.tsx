import { Sparkles } from "lucide-react";
import { useEffect, useState } from "react";
import { getRemainingCallsToday } from "@/ai/request/daily-calls";
import { bringIntoView } from "@/shell/controls/bring-into-view";
import { Button } from "@/shell/controls/button";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { useFocusBack } from "@/shell/controls/use-focus-back";
import { useLiveQuery } from "@/shell/use-live-query";
import type { Subject } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { toPersianDigits } from "@/store/rules/digits";
import { descriptionRunKey, recallUnsavedTexts, saveAgain, useDescriptionRuns } from "./description-runs";
import { type DescriptiveData, type DescriptiveStudentRow, descriptiveRowOf } from "./descriptive-data";
import { StudentDescriptionCard } from "./student-description-card";

interface SubjectDescriptionsProps {
  data: DescriptiveData;
  /** Undefined for a class without a timetable. */
  subject: Subject | undefined;
  isNumeric: boolean;
  /** The students whose expectations are unfolded. */
  openTables: ReadonlySet<string>;
  onTableToggle: (studentId: string) => void;
  onWrite: (row: DescriptiveStudentRow) => void;
  onWriteAll: (rows: readonly DescriptiveStudentRow[]) => void;
}

/** The stored texts of a subject by their students. */
async function readTexts(classroomId: string, subjectId = ""): Promise<Record<string, string>> {
  const results = await repositories.aiResult.getByClassroomAndType(classroomId, "descriptive_report");
  const texts: Record<string, string> = {};
  for (const { studentId, content, ...result } of results) {
    if (result.subjectId === subjectId) texts[studentId] ??= content;
  }
  return texts;
}

export function SubjectDescriptions({ data, subject, isNumeric, ...actions }: SubjectDescriptionsProps) {
  const { classroom, students } = data;
  const { data: texts, error } = useLiveQuery(readTexts, [classroom.id, subject?.id], {
    errorMessage: "خطا در بارگذاری اطلاعات",
  });
  const runs = useDescriptionRuns((state) => state.runs);
  useEffect(() => {
    if (!subject) return;
    recallUnsavedTexts(
      subject.id,
      students.map(({ student }) => student.id),
    );
  }, [subject, students]);
  const runOf = ({ student }: DescriptiveStudentRow) =>
    subject && runs[descriptionRunKey(subject.id, student.id)];
  const rows = students.map((records) => descriptiveRowOf(records, subject));
  const writable = rows.filter((row) => row.overallLevel && runOf(row)?.status !== "loading");

  return (
    <>
      {error && <ErrorBanner>{error}</ErrorBanner>}
      <ul className="grid items-start gap-3 lg:grid-cols-2">
        {rows.map((row) => {
          const { id } = row.student;
          return (
            <StudentDescriptionCard
              key={id}
              row={row}
              grade={classroom.grade}
              subjectId={subject?.id ?? ""}
              isNumeric={isNumeric}
              run={runOf(row)}
              storedText={texts?.[id]}
              // What is stored must be seen before it is replaced.
              canWrite={texts !== undefined}
              isTableOpen={actions.openTables.has(id)}
              onTableToggle={() => actions.onTableToggle(id)}
              onWrite={() => actions.onWrite(row)}
              onSaveAgain={() => subject && void saveAgain(subject.id, id)}
            />
          );
        })}
      </ul>
      {!isNumeric && texts && <WriteAll rows={writable} onStart={() => actions.onWriteAll(writable)} />}
    </>
  );
}

function WriteAll({ rows, onStart }: { rows: readonly DescriptiveStudentRow[]; onStart: () => void }) {
  const isWritingAll = useDescriptionRuns((state) => state.isWritingAll);
  const [question, setQuestion] = useState<{ count: number; remaining: number }>();
  const askButton = useFocusBack(question !== undefined);
  return (
    <div className="grid gap-3">
      <Button
        ref={askButton}
        variant="quiet"
        size="lg"
        busy={isWritingAll}
        disabled={rows.length === 0}
        onClick={() => setQuestion({ count: rows.length, remaining: getRemainingCallsToday() })}
      >
        <Sparkles aria-hidden />
        تولید توصیف برای همه دانش‌آموزان
      </Button>
      {question && (
        <div ref={bringIntoView} className="card grid gap-3 p-4">
          <p role="status">{costOf(question)}</p>
          <div className="grid grid-cols-2 gap-2">
            <Button
              onClick={() => {
                setQuestion(undefined);
                onStart();
              }}
            >
              شروع کن
            </Button>
            <Button variant="secondary" onClick={() => setQuestion(undefined)}>
              بی‌خیال
            </Button>
          </div>
        </div>
      )}
    </div>
  );
}

function costOf({ count, remaining }: { count: number; remaining: number }): string {
  const cost = `برای ${count} دانش‌آموز، ${count} درخواست هوش مصنوعی مصرف می‌شود.`;
  const rest =
    remaining >= count
      ? `امروز ${remaining} درخواست دیگر می‌توانی بزنی.`
      : `امروز فقط ${remaining} درخواست مانده — بقیه‌ی دانش‌آموزان ناتمام می‌مانند و فردا باید ادامه بدهی.`;
  return toPersianDigits(`${cost} ${rest}`);
}
