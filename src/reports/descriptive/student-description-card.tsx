import { BookmarkCheck, ChevronDown, Sparkles } from "lucide-react";
import { useId } from "react";
import { PERF_LABEL } from "@/ai/prompts/subject-performance";
import { expectationKey } from "@/assessment/expectation-details";
import { Button, Spinner } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { CopyButton } from "@/shell/controls/copy-button";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { ActionError } from "@/shell/controls/field";
import { LEVEL_MAP } from "@/shell/controls/performance-levels";
import { useLiveQuery } from "@/shell/use-live-query";
import { repositories } from "@/store/repositories/repositories";
import { toPersianDigits } from "@/store/rules/digits";
import { bandLevel, formatScore, scoreStats } from "@/store/rules/scores";
import { fullNameOf } from "@/store/rules/student-names";
import type { DescriptionRun } from "./description-runs";
import type { DescriptiveStudentRow } from "./descriptive-data";

const COPIED_MS = 2000;

interface StudentDescriptionCardProps {
  row: DescriptiveStudentRow;
  grade: number;
  subjectId: string;
  isNumeric: boolean;
  run: DescriptionRun | undefined;
  storedText: string | undefined;
  canWrite: boolean;
  isTableOpen: boolean;
  onTableToggle: () => void;
  onWrite: () => void;
  onSaveAgain: () => void;
}

export function StudentDescriptionCard(props: StudentDescriptionCardProps) {
  const { row, isNumeric, run, isTableOpen } = props;
  const table = useId();
  const isLoading = run?.status === "loading";
  const text = isLoading ? undefined : (run?.text ?? props.storedText);
  const isSaved = !run && !!text;
  return (
    <li className="card grid gap-2.5 p-4">
      <div className="flex items-center gap-2">
        <h2 className="wrap-anywhere min-w-0 font-bold">{fullNameOf(row.student)}</h2>
        {isSaved && (
          <BookmarkCheck
            role="img"
            aria-label="ذخیره شد"
            className="size-4 flex-none text-success-foreground"
          />
        )}
        <StandingBadge row={row} isNumeric={isNumeric} />
      </div>
      <Counts row={row} isNumeric={isNumeric} />
      {row.expectationRows.length > 0 && (
        <>
          <button
            type="button"
            aria-expanded={isTableOpen}
            aria-controls={table}
            onClick={props.onTableToggle}
            className="flex min-h-11 items-center gap-1.5 justify-self-start font-semibold text-primary-ink text-sm"
          >
            جدول انتظارات — {toPersianDigits(row.expectationRows.length)} هدف
            <ChevronDown aria-hidden className="fold-chevron size-4" />
          </button>
          <div id={table} hidden={!isTableOpen}>
            {isTableOpen && (
              <Expectations rows={row.expectationRows} grade={props.grade} subjectId={props.subjectId} />
            )}
          </div>
        </>
      )}
      {isLoading && (
        <p role="status" className="flex items-center gap-2 text-muted-foreground text-sm">
          <Spinner />
          در حال تولید...
        </p>
      )}
      {run?.status === "error" && <ActionError>{run.errorMessage}</ActionError>}
      {text && (
        <p
          className={cn(
            "wrap-anywhere whitespace-pre-line rounded-md border border-transparent bg-muted px-3.5 py-3 leading-[1.75]",
            isSaved && "border-line",
          )}
        >
          {text}
        </p>
      )}
      {run?.isUnsaved && !isLoading && (
        <div className="flex items-center gap-3">
          <ActionError>ذخیره نشد</ActionError>
          <Button variant="secondary" size="sm" onClick={props.onSaveAgain}>
            دوباره
          </Button>
        </div>
      )}
      {(!isNumeric || text) && (
        <div className="flex flex-wrap gap-2">
          {!isNumeric && (
            <Button
              variant="quiet"
              size="sm"
              disabled={!row.overallLevel || isLoading || !props.canWrite}
              onClick={props.onWrite}
            >
              <Sparkles aria-hidden className="size-4" />
              {text ? "تولید مجدد" : "تولید با AI"}
            </Button>
          )}
          {text && <CopyButton size="sm" label="کپی" text={text} saysSoFor={COPIED_MS} />}
        </div>
      )}
    </li>
  );
}

function StandingBadge({ row, isNumeric }: Pick<StudentDescriptionCardProps, "row" | "isNumeric">) {
  const stats = isNumeric ? scoreStats(row.scores) : null;
  const level = stats ? bandLevel(stats.average) : row.overallLevel;
  return (
    <span className={cn("badge ms-auto flex-none", level && LEVEL_MAP[level].badgeClass)}>
      {stats ? `میانگین ${formatScore(stats.average)}` : level ? PERF_LABEL[level] : "بدون ارزیابی"}
    </span>
  );
}

function Counts({ row, isNumeric }: Pick<StudentDescriptionCardProps, "row" | "isNumeric">) {
  const questions = Object.values(row.questionDistribution).reduce((sum, count) => sum + count, 0);
  const exams = row.examResults.length;
  const stats = isNumeric ? scoreStats(row.scores) : null;
  if (!questions && !exams) return null;
  return (
    <p className="flex flex-wrap gap-x-4 text-muted-foreground text-sm">
      {questions > 0 && <span>{toPersianDigits(questions)} پرسش</span>}
      {exams > 0 && <span>{toPersianDigits(exams)} آزمون</span>}
      {stats && <span>کمینه {formatScore(stats.min)}</span>}
    </p>
  );
}

/** By what results have their levels under. */
async function readObjectives(grade: number, subjectId: string): Promise<Record<string, string>> {
  const lessons = await repositories.lessonContent.getByGradeSubject(grade, subjectId);
  return Object.fromEntries(
    lessons.flatMap(({ id, sessionObjectives }) =>
      (sessionObjectives ?? []).map((text, index) => [expectationKey(id, index), text]),
    ),
  );
}

interface ExpectationsProps {
  rows: DescriptiveStudentRow["expectationRows"];
  grade: number;
  subjectId: string;
}

function Expectations({ rows, grade, subjectId }: ExpectationsProps) {
  const { data: texts, error } = useLiveQuery(readObjectives, [grade, subjectId], {
    errorMessage: "خطا در بارگذاری اطلاعات",
  });
  if (error) return <ErrorBanner>{error}</ErrorBanner>;
  if (!texts) return <div className="skeleton h-20" />;
  return (
    <ul className="grid gap-2">
      {rows.map(({ key, objective, text, level }) => (
        <li key={key} className="flex items-start gap-2 text-sm">
          <span className="wrap-anywhere min-w-0 flex-1">{text ?? texts[objective] ?? objective}</span>
          <span className={cn("badge flex-none", LEVEL_MAP[level].badgeClass)}>{PERF_LABEL[level]}</span>
        </li>
      ))}
    </ul>
  );
}
