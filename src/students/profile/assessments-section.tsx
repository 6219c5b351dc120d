import { Pencil, Trash2 } from "lucide-react";
import { type ReactNode, useState } from "react";
import { useGradingScale } from "@/assessment/use-grading-scale";
import { ListRow } from "@/shell/controls/list-row";
import { RadioChipGroup } from "@/shell/controls/radio-chip-group";
import { RowAction } from "@/shell/controls/row-action";
import { formatDateShort } from "@/store/rules/dates";
import { UNKNOWN_SUBJECT } from "@/store/rules/unknown-subject";
import { AssessmentDetails } from "./assessment-details";
import { LevelBadge } from "./level-badge";
import { shownScore } from "./shown-score";
import type { StudentEvidence } from "./student-evidence";
import type { AssessmentRef } from "./timeline-events";

interface AssessmentsSectionProps
  extends Pick<StudentEvidence, "questions" | "examWithResults" | "subjectMap" | "involvedSubjects"> {
  onEditAssessment?: (ref: AssessmentRef) => void;
  onDeleteAssessment?: (ref: AssessmentRef) => void;
}

const ALL = "all";

/** The student's questions and exams, subject by subject. */
export function AssessmentsSection(props: AssessmentsSectionProps) {
  const { questions, examWithResults, subjectMap, involvedSubjects, ...actions } = props;
  const { scale } = useGradingScale();
  const [subjectId, setSubjectId] = useState(ALL);
  const [openQuestion, setOpenQuestion] = useState<string>();
  const [openExam, setOpenExam] = useState<string>();

  if (questions.length === 0 && examWithResults.length === 0) {
    return (
      <div className="card p-4 text-sm">
        <p className="font-semibold">هنوز هیچ ارزیابی برای این دانش‌آموز ثبت نشده</p>
        <p className="text-muted-foreground">از «پرسش کلاسی» یا «ثبت ارزشیابی» ثبت کن</p>
      </div>
    );
  }

  const isShown = (row: { subjectId: string }) => subjectId === ALL || row.subjectId === subjectId;
  const nameOf = (row: { subjectId: string }) => subjectMap.get(row.subjectId)?.name ?? UNKNOWN_SUBJECT.name;
  const shownQuestions = questions.filter(isShown);
  const shownExams = examWithResults.filter(({ exam }) => isShown(exam));

  return (
    <>
      {/* After the chosen subject's last result was deleted they lead back to the others. */}
      {(involvedSubjects.length > 1 || subjectId !== ALL) && (
        <RadioChipGroup
          value={subjectId}
          onChange={setSubjectId}
          options={[
            { value: ALL, label: "همه" },
            ...involvedSubjects.map(({ id, name }) => ({ value: id, label: name })),
          ]}
        />
      )}
      {shownQuestions.length > 0 && (
        <ResultList title="پرسش‌های کلاسی">
          {shownQuestions.map((question) => {
            const note = question.note?.trim();
            return (
              <ResultRow
                key={question.id}
                {...actions}
                assessmentRef={{ kind: "question", id: question.id }}
                name="پرسش"
                subjectName={nameOf(question)}
                date={question.date}
                badge={<LevelBadge level={question.performanceLevel} score={shownScore(question, scale)} />}
                details={note && <AssessmentDetails note={note} />}
                isOpen={question.id === openQuestion}
                onToggle={() => setOpenQuestion(question.id === openQuestion ? undefined : question.id)}
              />
            );
          })}
        </ResultList>
      )}
      {shownExams.length > 0 && (
        <ResultList title="ارزشیابی‌های ثبت‌شده">
          {shownExams.map(({ exam, result, expectationDetails }) => {
            const title = exam.title?.trim();
            return (
              <ResultRow
                key={exam.id}
                {...actions}
                assessmentRef={{ kind: "examResult", id: result.id }}
                name="ارزشیابی"
                subjectName={nameOf(exam)}
                date={exam.date}
                badge={<LevelBadge level={result.level} score={shownScore(result, scale)} />}
                details={
                  (title || expectationDetails.length > 0) && (
                    <AssessmentDetails examTitle={title} expectations={expectationDetails} />
                  )
                }
                isOpen={exam.id === openExam}
                onToggle={() => setOpenExam(exam.id === openExam ? undefined : exam.id)}
              />
            );
          })}
        </ResultList>
      )}
      {shownQuestions.length === 0 && shownExams.length === 0 && (
        <p className="card p-4 text-muted-foreground text-sm">برای این درس رکوردی ثبت نشده</p>
      )}
    </>
  );
}

function ResultList({ title, children }: { title: string; children: ReactNode }) {
  return (
    <div className="grid gap-1.5">
      <h3 className="px-1 font-semibold text-muted-foreground text-sm">{title}</h3>
      <ul className="card rows">{children}</ul>
    </div>
  );
}

interface ResultRowProps extends Pick<AssessmentsSectionProps, "onEditAssessment" | "onDeleteAssessment"> {
  assessmentRef: AssessmentRef;
  /** What kind of result the actions are about. */
  name: "پرسش" | "ارزشیابی";
  subjectName: string;
  date: string;
  badge: ReactNode;
  details: ReactNode;
  isOpen: boolean;
  onToggle: () => void;
}

function ResultRow(props: ResultRowProps) {
  const { assessmentRef, name, badge, details, isOpen, onToggle, onEditAssessment, onDeleteAssessment } =
    props;
  return (
    <ListRow
      title={props.subjectName}
      detail={formatDateShort(props.date)}
      end={
        <>
          {badge}
          {onEditAssessment && (
            <RowAction
              icon={Pencil}
              label={`ویرایش نتیجه ${name}`}
              onClick={() => onEditAssessment(assessmentRef)}
            />
          )}
          {onDeleteAssessment && (
            <RowAction
              icon={Trash2}
              tone="danger"
              label={`حذف نتیجه ${name}`}
              onClick={() => onDeleteAssessment(assessmentRef)}
            />
          )}
        </>
      }
      {...(details && { isOpen, onClick: onToggle })}
    >
      {details}
    </ListRow>
  );
}
