import { CircleAlert, FileText, Image, type LucideIcon, Share2 } from "lucide-react";
import { StudentAvatar } from "@/roster/student-avatar";
import { Button } from "@/shell/controls/button";
import { ListRow } from "@/shell/controls/list-row";
import { Notice } from "@/shell/controls/notice";
import { SectionHeading } from "@/shell/controls/section-heading";
import { showRefusal } from "@/shell/controls/show-refusal";
import type { OutputMode } from "@/shell/output/deliver-output-file";
import type { BinaryOutputFile } from "@/shell/output/output-file";
import { blobToBase64 } from "@/shell/print/blob-to-base64";
import { toPersianDigits } from "@/store/rules/digits";
import {
  generateStudentCardPng,
  generateStudentCardsPdf,
  generateSubjectSheetPdf,
  generateSubjectSheetPng,
  type ReportCardPdf,
  type ReportCardPng,
} from "./report-card-files";
import type { ReportCardHeader } from "./report-card-header";
import type { ReportCardTemplateId } from "./report-card-templates";
import type { StudentReportCard } from "./student-cards";
import type { SubjectSheet } from "./subject-sheet";
import type { OnProgress, useReportCardAction } from "./use-report-card-action";

interface ActionsProps {
  action: ReturnType<typeof useReportCardAction>;
  header: ReportCardHeader;
  templateId: ReportCardTemplateId;
}

interface StudentCardActionsProps extends ActionsProps {
  /** Of the whole class. A student's place in it stands in the name of her file. */
  cards: readonly StudentReportCard[];
  /** Undefined for all students. */
  chosen: StudentReportCard | undefined;
}

/** Files of an elementary class: one for all, or one for a student. */
export function StudentCardActions({ action, header, templateId, cards, chosen }: StudentCardActionsProps) {
  const pdfOf = (shown: readonly StudentReportCard[], index?: number) => async (onProgress: OnProgress) =>
    pdfFile(await generateStudentCardsPdf(shown, header, templateId, { index, onProgress }));
  const pngOf = (card: StudentReportCard, index: number) => async () =>
    pngFile(await generateStudentCardPng(card, header, templateId, index));

  if (chosen) {
    const index = cards.indexOf(chosen) + 1;
    return (
      <FileActions
        title="کارنامه‌ی این دانش‌آموز"
        action={action}
        buildPdf={pdfOf([chosen], index)}
        buildPng={pngOf(chosen, index)}
      />
    );
  }
  const { isBusy, running, runReportCardAction } = action;
  return (
    <>
      <FileActions
        title={`PDF کل کلاس (${toPersianDigits(cards.length)} صفحه)`}
        action={action}
        buildPdf={pdfOf(cards)}
      />
      <section className="grid grid-cols-1 gap-2">
        <SectionHeading>تکی، برای فرستادن به ولی</SectionHeading>
        <ol className="card rows [--rule-start:64px]">
          {cards.map((card, place) => {
            const { studentId, studentName } = card;
            const button = (kind: string, label: string, build: Build) => (
              <Button
                variant="quiet"
                size="sm"
                aria-label={`${label} کارنامه‌ی ${studentName}`}
                disabled={isBusy}
                busy={running?.key === `${kind}-${studentId}`}
                onClick={() => runReportCardAction(`${kind}-${studentId}`, build, "share")}
              >
                {label}
              </Button>
            );
            return (
              <ListRow
                key={studentId}
                mark={<StudentAvatar displayNumber={String(place + 1)} />}
                title={studentName}
                end={
                  <span className="flex gap-2">
                    {button("png", "تصویر", pngOf(card, place + 1))}
                    {button("pdf", "PDF", pdfOf([card], place + 1))}
                  </span>
                }
              />
            );
          })}
        </ol>
      </section>
    </>
  );
}

interface SheetActionsProps extends ActionsProps {
  /** Undefined while the class has no subject. */
  sheet: SubjectSheet | undefined;
}

/** Files of a secondary class in one subject. */
export function SheetActions({ action, header, templateId, sheet }: SheetActionsProps) {
  return (
    <FileActions
      title="کارنامه‌ی کل کلاس برای این درس"
      action={action}
      buildPdf={
        sheet
          ? async (onProgress) =>
              pdfFile(await generateSubjectSheetPdf(sheet, header, templateId, { onProgress }))
          : null
      }
      buildPng={sheet ? async () => pngFile(await generateSubjectSheetPng(sheet, header, templateId)) : null}
    />
  );
}

type Build = (onProgress: OnProgress) => Promise<BinaryOutputFile>;

interface FileActionsProps extends Pick<ActionsProps, "action"> {
  title: string;
  /** Null where there is nothing to print. */
  buildPdf: Build | null;
  /** Left out where no picture is offered. */
  buildPng?: Build | null;
}

function FileActions({ title, action, buildPdf, buildPng }: FileActionsProps) {
  const { running, isBusy, runReportCardAction } = action;
  const button = (key: string, label: string, Icon: LucideIcon, mode: OutputMode, build: Build | null) => (
    <Button
      variant={key === "pdf-share" ? "default" : "quiet"}
      className="px-2"
      disabled={isBusy || !build}
      busy={running?.key === key}
      onClick={() => build && runReportCardAction(key, build, mode)}
    >
      <Icon aria-hidden />
      {label}
    </Button>
  );
  return (
    <section className="grid gap-2.5">
      <SectionHeading>{title}</SectionHeading>
      <FileOutcome {...action} />
      <div className="grid grid-cols-2 gap-2.5">
        {button("pdf-save", "ذخیره‌ی PDF", FileText, "save", buildPdf)}
        {button("pdf-share", "اشتراک PDF", Share2, "share", buildPdf)}
        {buildPng !== undefined && button("png-save", "ذخیره‌ی تصویر", Image, "save", buildPng)}
        {buildPng !== undefined && button("png-share", "اشتراک تصویر", Share2, "share", buildPng)}
      </div>
      <p aria-live="polite" className="text-muted-foreground text-sm empty:hidden">
        {running && ["در حال ساخت…", progressText(running.progress)].join(" ").trim()}
      </p>
    </section>
  );
}

/** How the last file ended. */
export function FileOutcome({ isBusy, error, outcome }: ActionsProps["action"]) {
  return (
    <output className="contents">
      {error ? (
        <Notice ref={showRefusal} tone="destructive" icon={CircleAlert}>
          {error}
        </Notice>
      ) : (
        outcome && !isBusy && <Notice tone="neutral">{outcome}</Notice>
      )}
    </output>
  );
}

function progressText(progress: { done: number; total: number } | undefined): string {
  return progress ? toPersianDigits(`${progress.done} از ${progress.total}`) : "";
}

async function pdfFile({ blob, fileName }: ReportCardPdf): Promise<BinaryOutputFile> {
  return { name: fileName, mime: "application/pdf", base64: await blobToBase64(blob) };
}

function pngFile({ base64, fileName }: ReportCardPng): BinaryOutputFile {
  return { name: fileName, mime: "image/png", base64 };
}
