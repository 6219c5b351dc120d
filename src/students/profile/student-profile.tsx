import { Archive, Camera } from "lucide-react";
import { useLayoutEffect, useState } from "react";
import { useGradingScale } from "@/assessment/use-grading-scale";
import { Button } from "@/shell/controls/button";
import { Fold } from "@/shell/controls/fold";
import { Notice } from "@/shell/controls/notice";
import { SectionHeading } from "@/shell/controls/section-heading";
import { useLaterView } from "@/shell/use-later-view";
import { useToday } from "@/shell/use-today";
import { StudentIdentityHeader } from "@/students/form/student-identity-header";
import { useNoteSchoolTag } from "@/students/notes/use-note-school-tag";
import { AbsenceHistory } from "./absence-history";
import { AssessmentsSection } from "./assessments-section";
import type { Overlay } from "./profile-overlays";
import { attendanceText, ProfileStatusCard } from "./profile-status-card";
import { QuickRecordCard } from "./quick-record-card";
import { ReportLinks } from "./report-links";
import { buildResultEditTarget } from "./result-edit-target";
import type { StudentEvidence } from "./student-evidence";
import { StudentTimeline } from "./student-timeline";
import type { AssessmentRef, TimelineFilter } from "./timeline-events";

interface StudentProfileProps {
  evidence: StudentEvidence;
  isArchived: boolean;
  onDeleted: () => void;
  filter: TimelineFilter;
  onFilterChange: (filter: TimelineFilter) => void;
  isAssessmentOpen: boolean;
  onAssessmentToggle: () => void;
}

const loadYears = () => import("./previous-years-section").then((module) => module.PreviousYearsSection);
const loadOverlays = () => import("./profile-overlays").then((module) => module.ProfileOverlays);

export function StudentProfile(props: StudentProfileProps) {
  const { evidence, isArchived, filter, onFilterChange, isAssessmentOpen } = props;
  const { student, attendanceSummary } = evidence;
  const today = useToday();
  const { scale } = useGradingScale();
  const { linked } = useNoteSchoolTag(student.id);
  const [overlay, setOverlay] = useState<Overlay>();
  const PreviousYears = useLaterView(loadYears, true);
  const Overlays = useLaterView(loadOverlays, overlay !== undefined);

  // Another student of the same address is another page, which begins at its top.
  useLayoutEffect(() => void scrollTo(0, 0), []);

  function openResult(kind: "editResult" | "deleteResult", ref: AssessmentRef) {
    const result = buildResultEditTarget(evidence, ref);
    if (result) setOverlay({ kind, result });
  }

  return (
    <>
      <div className="page-columns">
        <div>
          <StudentIdentityHeader student={student} avatar={<AvatarPhotoButton />} />
          <ProfileStatusCard
            attendance={attendanceSummary}
            positiveCount={evidence.positiveCount}
            negativeCount={evidence.negativeCount}
            lastAssessedDate={evidence.lastAssessedDate}
            today={today}
            onSelect={onFilterChange}
          />
          {isArchived ? (
            <Notice tone="warning" icon={Archive} role="status">
              این پرونده مال کلاس بایگانی سال‌های قبل است و فقط‌خواندنی است.
            </Notice>
          ) : (
            <QuickRecordCard
              studentId={student.id}
              onOpenNoteSheet={() => setOverlay({ kind: "note" })}
              onOpenMeetingSheet={() => setOverlay({ kind: "meeting" })}
              onOpenMessageSheet={() => setOverlay({ kind: "message" })}
            />
          )}
          <StudentTimeline
            studentId={student.id}
            events={evidence.events}
            today={today}
            filter={filter}
            onFilterChange={onFilterChange}
            onEditNote={(id, text, source) => setOverlay({ kind: "note", note: { id, text, source } })}
            onEditAssessment={(ref) => openResult("editResult", ref)}
            canTag={linked}
          />
        </div>

        <div>
          {attendanceSummary.absent + attendanceSummary.late > 0 && (
            <section className="grid gap-2">
              <SectionHeading>حضور و غیاب — {attendanceText(attendanceSummary)}</SectionHeading>
              <AbsenceHistory records={evidence.attendanceRecords} />
            </section>
          )}
          <Fold bare title="ارزیابی" isOpen={isAssessmentOpen} onToggle={props.onAssessmentToggle}>
            <ReportLinks studentId={student.id} scale={scale} />
            <AssessmentsSection
              questions={evidence.questions}
              examWithResults={evidence.examWithResults}
              subjectMap={evidence.subjectMap}
              involvedSubjects={evidence.involvedSubjects}
              onEditAssessment={(ref) => openResult("editResult", ref)}
              onDeleteAssessment={(ref) => openResult("deleteResult", ref)}
            />
          </Fold>
          {PreviousYears && <PreviousYears studentId={student.id} />}
          {!isArchived && (
            <Button
              variant="destructive"
              size="lg"
              className="mt-3"
              onClick={() => setOverlay({ kind: "deleteStudent" })}
            >
              حذف دانش‌آموز
            </Button>
          )}
        </div>
      </div>

      {Overlays && (
        <Overlays
          student={student}
          overlay={overlay}
          scale={scale}
          // A sheet whose save ends late must not close the one that was opened meanwhile.
          onClose={() => setOverlay((shown) => (shown === overlay ? undefined : shown))}
          onStudentDeleted={props.onDeleted}
        />
      )}
    </>
  );
}

function AvatarPhotoButton() {
  return (
    <button
      type="button"
      disabled
      aria-label="افزودن عکس — به‌زودی"
      className="cat-sky grid size-17 flex-none cursor-not-allowed place-items-center rounded-[24px]"
    >
      <Camera aria-hidden className="size-6" />
    </button>
  );
}
