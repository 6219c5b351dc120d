import { useMemo } from "react";
import { labelClass } from "@/shell/controls/field";
import { Notice } from "@/shell/controls/notice";
import { currentAcademicYearStart, yearStartOf } from "@/store/rules/academic-years";
import { toPersianDigits } from "@/store/rules/digits";
import { isSecondaryGrade } from "@/store/rules/grades";
import { type PeriodChoice, PeriodField, periodOf } from "./period-field";
import { SheetActions, StudentCardActions } from "./report-card-actions";
import { cardSubjectsOf, type ReportCardData } from "./report-card-data";
import { reportCardHeader } from "./report-card-header";
import { periodRange } from "./report-card-period";
import {
  getReportCardTemplate,
  type ReportCardTemplate,
  type ReportCardTemplateId,
  wholeSheet,
} from "./report-card-templates";
import { ReportCardThumbnail } from "./report-card-thumbnail";
import { SelectField } from "./select-field";
import { buildStudentCards } from "./student-cards";
import { buildSubjectSheet } from "./subject-sheet";
import { TemplateField } from "./template-field";
import type { useReportCardAction } from "./use-report-card-action";

export const ALL_STUDENTS = "__all__";

export interface ReportCardChoices {
  /** Or `ALL_STUDENTS`, which also holds for whoever has no card in the class. */
  studentId: string;
  subjectId?: string;
  /** Without one, what suits the grade. */
  templateId?: ReportCardTemplateId;
  period: PeriodChoice;
}

interface ReportCardFormProps {
  data: ReportCardData;
  choices: ReportCardChoices;
  choose: (changes: Partial<ReportCardChoices>) => void;
  action: ReturnType<typeof useReportCardAction>;
}

export function ReportCardForm({ data, choices, choose, action }: ReportCardFormProps) {
  const { source, scale } = data;
  const isSecondary = isSecondaryGrade(source.classroom.grade);
  const template = getReportCardTemplate(choices.templateId ?? (isSecondary ? "compact" : "kid"));

  const startYear = yearStartOf(source.classroom) ?? currentAcademicYearStart();
  const period = periodOf(choices.period, startYear);
  const header = reportCardHeader(data, period);
  const { start, end } = periodRange(period);

  const cards = useMemo(
    () => (isSecondary ? [] : buildStudentCards(source, scale, { start, end })),
    [isSecondary, source, scale, start, end],
  );
  const chosen = cards.find(({ studentId }) => studentId === choices.studentId);

  const subjects = cardSubjectsOf(source);
  const subject = subjects.find(({ id }) => id === choices.subjectId) ?? subjects[0];
  const subjectId = isSecondary ? subject?.id : undefined;
  const sheet = useMemo(
    () => (subjectId === undefined ? undefined : buildSubjectSheet(source, subjectId, { start, end })),
    [source, subjectId, start, end],
  );

  const firstCard = chosen ?? cards[0];
  function previewOf({ renderPrimary, renderSecondary }: ReportCardTemplate): string {
    if (sheet) return renderSecondary(wholeSheet(sheet), header);
    return firstCard ? renderPrimary(firstCard, header) : "";
  }
  const preview = previewOf(template);
  const files = { action, header, templateId: template.id };

  return (
    <div className="page-columns">
      <div>
        {isSecondary && subjects.length === 0 && (
          <Notice tone="info">
            برای این کلاس درسی در «درس‌های من» نیست؛ از تنظیمات کلاس درس‌هایت را انتخاب کن.
          </Notice>
        )}
        {isSecondary && subjects.length > 0 && (
          <SelectField
            label="درس"
            title="انتخاب درس"
            options={subjects.map(({ id, name }) => ({ value: id, label: name }))}
            value={subjectId}
            onChange={(id) => choose({ subjectId: id })}
          />
        )}
        {!isSecondary && (
          <SelectField
            label="دانش‌آموز"
            title="کارنامه‌ی کدام دانش‌آموز؟"
            options={[
              { value: ALL_STUDENTS, label: `همه‌ی دانش‌آموزان (${toPersianDigits(cards.length)})` },
              ...cards.map(({ studentId, studentName }) => ({ value: studentId, label: studentName })),
            ]}
            value={chosen?.studentId ?? ALL_STUDENTS}
            onChange={(studentId) => choose({ studentId })}
          />
        )}
        <PeriodField
          choice={choices.period}
          startYear={startYear}
          onChange={(changed) => choose({ period: changed })}
        />
        <TemplateField
          chosen={template}
          previewOf={previewOf}
          isDisabled={action.isBusy}
          onChoose={(templateId) => choose({ templateId })}
        />
      </div>
      <div>
        {preview && (
          <section className="grid gap-2">
            <h2 className={labelClass}>پیش‌نمایش</h2>
            <div className="grid justify-items-center gap-2">
              <ReportCardThumbnail html={preview} background={template.palette.pageBackground} width={300} />
              {!chosen && cards.length > 1 && (
                <p className="text-center text-muted-foreground text-sm">
                  صفحه‌ی اول از {toPersianDigits(cards.length)} صفحه — هر دانش‌آموز یک صفحه
                </p>
              )}
            </div>
          </section>
        )}
        {isSecondary ? (
          <SheetActions {...files} sheet={sheet} />
        ) : (
          <StudentCardActions {...files} cards={cards} chosen={chosen} />
        )}
        <p className="px-1 text-muted-foreground text-xs">
          کارنامه روی همین گوشی ساخته می‌شود و به جایی فرستاده نمی‌شود.
        </p>
      </div>
    </div>
  );
}
