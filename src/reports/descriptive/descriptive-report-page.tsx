import { useEffect, useState } from "react";
import { AiConsentSheet } from "@/ai/ai-consent-sheet";
import { useAiConsentGate } from "@/ai/use-ai-consent-gate";
import { useGradingScale } from "@/assessment/use-grading-scale";
import { NoStudentsState } from "@/roster/no-students-state";
import { BottomSheetSelect } from "@/shell/controls/bottom-sheet-select";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { Notice } from "@/shell/controls/notice";
import { PageHeader } from "@/shell/controls/page-header";
import { useIdSelection } from "@/shell/controls/use-id-selection";
import { reportCardTitle } from "../report-card-title";
import { forgetEndedRuns, useDescriptionRuns, writeDescription } from "./description-runs";
import { type DescriptiveData, type DescriptiveStudentRow, loadDescriptiveData } from "./descriptive-data";
import { SubjectDescriptions } from "./subject-descriptions";

/** Read once: after every write a live read would compare the records of a whole year. */
function useDescriptiveData() {
  const [loaded, setLoaded] = useState<{ data?: DescriptiveData; hasFailed?: boolean }>();
  useEffect(() => {
    loadDescriptiveData().then(
      (data) => setLoaded({ data }),
      () => setLoaded({ hasFailed: true }),
    );
  }, []);
  return loaded;
}

/** Where each student stands in a subject, and a few sentences about it for the report card. */
export function DescriptiveReportPage() {
  const { scale, isLoading } = useGradingScale();
  const loaded = useDescriptiveData();
  return (
    <div className="page">
      <PageHeader title={reportCardTitle(scale)} showBack />
      {!loaded || isLoading ? (
        <>
          <div className="skeleton h-12" />
          <div className="skeleton h-36 rounded-lg" />
          <div className="skeleton h-36 rounded-lg" />
        </>
      ) : loaded.hasFailed ? (
        <ErrorBanner>خطا در بارگذاری اطلاعات</ErrorBanner>
      ) : (
        <>
          {scale === "numeric20" && (
            <Notice tone="info">
              نظام نمره‌ات «نمره از ۲۰» است؛ برای هر درس میانگین و کمینه‌ی نمره‌ها می‌آید و نوشتن کارنامه‌ی توصیفی
              با هوش مصنوعی خاموش است.
            </Notice>
          )}
          {loaded.data?.students.length ? (
            <ClassDescriptions data={loaded.data} isNumeric={scale === "numeric20"} />
          ) : (
            <NoStudentsState purpose="نوشتن کارنامه‌ی توصیفی" />
          )}
        </>
      )}
    </div>
  );
}

function ClassDescriptions({ data, isNumeric }: { data: DescriptiveData; isNumeric: boolean }) {
  const { subjects } = data;
  const [subjectId, setSubjectId] = useState(subjects[0]?.id);
  const openTables = useIdSelection();
  const consentGate = useAiConsentGate();
  const subject = subjects.find(({ id }) => id === subjectId);

  useEffect(() => {
    forgetEndedRuns();
    return forgetEndedRuns;
  }, []);

  async function write(row: DescriptiveStudentRow): Promise<void> {
    // The subject of this moment: she may choose another one while the text is being written.
    const outcome = subject && (await writeDescription(row, subject));
    if (outcome) consentGate.handleAiError(outcome, () => write(row));
  }

  async function writeAll(rows: readonly DescriptiveStudentRow[]): Promise<void> {
    useDescriptionRuns.setState({ isWritingAll: true });
    for (const row of rows) await write(row);
    useDescriptionRuns.setState({ isWritingAll: false });
  }

  return (
    <>
      {subjects.length > 0 && (
        <BottomSheetSelect
          title="انتخاب درس"
          placeholder="انتخاب درس"
          options={subjects.map(({ id, name }) => ({ value: id, label: name }))}
          value={subjectId}
          onChange={(id) => {
            forgetEndedRuns();
            setSubjectId(id);
          }}
        />
      )}
      <SubjectDescriptions
        // The texts of one subject may not show under another.
        key={subjectId}
        data={data}
        subject={subject}
        isNumeric={isNumeric}
        openTables={openTables.ids}
        onTableToggle={openTables.toggle}
        onWrite={(row) => void write(row)}
        onWriteAll={(rows) => void writeAll(rows)}
      />
      <AiConsentSheet
        open={consentGate.isOpen}
        description="برای نوشتن کارنامه توصیفی، هوش مصنوعی به عملکرد درسی دانش‌آموزان نیاز دارد."
        onConfirm={consentGate.confirm}
        onClose={consentGate.close}
      />
    </>
  );
}
