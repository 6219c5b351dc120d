import { Archive, Camera, ChevronDown } from "lucide-react";
import { useId, useLayoutEffect, useState } from "react";
import { useLocation } from "wouter";
import { useGradingScale } from "@/assessment/use-grading-scale";
import { linkTo } from "@/shell/addresses";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { useLaterView } from "@/shell/use-later-view";
import { useToday } from "@/shell/use-today";
import { StudentIdentityHeader } from "@/students/form/student-identity-header";
import { useNoteSchoolTag } from "@/students/notes/use-note-school-tag";
import { AbsenceHistory } from "./absence-history";
import { AssessmentsSection } from "./assessments-section";
import type { Overlay } from "./profile-overlays";
import { attendanceText, ProfileStatusCard } from "./profile-status-card";
import { useBehaviorPoints, useDeleteStudent, useResultEdits, useStudentNotes } from "./profile-writes";
import { QuickRecordCard } from "./quick-record-card";
import { buildResultEditTarget } from "./result-edit-target";
import type { StudentEvidence } from "./student-evidence";
import { StudentTimeline } from "./student-timeline";
import type { AssessmentRef, TimelineFilter } from "./timeline-events";

interface StudentProfileProps {
  evidence: StudentEvidence;
  isArchived: boolean;
  /** Reads the evidence again. */
  onWritten: () => void;
  filter: TimelineFilter;
  onFilterChange: (filter: TimelineFilter) => void;
  isAssessmentOpen: boolean;
  onAssessmentToggle: () => void;
}

const loadYears = () => import("./previous-years-section").then((module) => module.PreviousYearsSection);
const loadOverlays = () => import("./profile-overlays").then((module) => module.ProfileOverlays);

export function StudentProfile(props: StudentProfileProps) {
  const { evidence, isArchived, onWritten, filter, onFilterChange, isAssessmentOpen } = props;
  const { student, attendanceSummary } = evidence;
  const today = useToday();
  const { scale } = useGradingScale();
  const { linked } = useNoteSchoolTag(student.id);
  const [, navigate] = useLocation();
  const [overlay, setOverlay] = useState<Overlay>();
  const PreviousYears = useLaterView(loadYears, true);
  const Overlays = useLaterView(loadOverlays, overlay !== undefined);
  const assessmentsId = useId();

  const points = useBehaviorPoints(student.id, onWritten);
  const notes = useStudentNotes(student.id, onWritten);
  const results = useResultEdits(onWritten);
  const deletion = useDeleteStudent(() => navigate(linkTo("/students"), { replace: true }));

  // Another student of the same address is another page, which begins at its top.
  useLayoutEffect(() => void scrollTo(0, 0), []);

  function openResult(kind: "editResult" | "deleteResult", ref: AssessmentRef) {
    const result = buildResultEditTarget(evidence, ref);
    if (result) setOverlay({ kind, result });
  }

  return (
    <>
      <div className="grid items-start gap-3 lg:grid-cols-[1.35fr_1fr] lg:gap-6">
        <div className="grid min-w-0 gap-3">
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
            <p role="status" className="banner bg-warning-tint text-warning-foreground">
              <Archive aria-hidden />
              این پرونده مال کلاس بایگانی سال‌های قبل است و فقط‌خواندنی است.
            </p>
          ) : (
            <QuickRecordCard
              isBehaviorSubmitting={points.isSubmitting}
              onPositive={points.addPositive}
              onNegative={points.addNegative}
              onOpenNoteSheet={() => setOverlay({ kind: "note" })}
              onOpenMeetingSheet={() => setOverlay({ kind: "meeting" })}
            />
          )}
          <StudentTimeline
            events={evidence.events}
            today={today}
            filter={filter}
            onFilterChange={onFilterChange}
            onEditNote={(id, text, source) => setOverlay({ kind: "note", note: { id, text, source } })}
            onDeleteNote={notes.deleteNote}
            onEditAssessment={(ref) => openResult("editResult", ref)}
            onDeleteAssessment={results.remove}
            onToggleForPrincipal={linked ? notes.setForPrincipal : undefined}
          />
        </div>

        <div className="grid min-w-0 gap-3">
          {attendanceSummary.absent + attendanceSummary.late > 0 && (
            <section className="grid gap-2">
              <h2 className="mt-2 px-1 font-bold text-lg">
                حضور و غیاب — {attendanceText(attendanceSummary)}
              </h2>
              <AbsenceHistory records={evidence.attendanceRecords} onSaved={onWritten} />
            </section>
          )}
          <section className="grid gap-2">
            <h2 className="mt-2 font-bold text-lg">
              <button
                type="button"
                aria-expanded={isAssessmentOpen}
                aria-controls={assessmentsId}
                onClick={props.onAssessmentToggle}
                className="flex min-h-11 w-full items-center justify-between gap-2 rounded-sm px-1 text-start"
              >
                ارزیابی
                <ChevronDown
                  aria-hidden
                  className={cn(
                    "transition-transform duration-(--dur-base)",
                    isAssessmentOpen && "rotate-180",
                  )}
                />
              </button>
            </h2>
            <div id={assessmentsId} hidden={!isAssessmentOpen} className="grid gap-3">
              {isAssessmentOpen && (
                <AssessmentsSection
                  questions={evidence.questions}
                  examWithResults={evidence.examWithResults}
                  subjectMap={evidence.subjectMap}
                  involvedSubjects={evidence.involvedSubjects}
                  onEditAssessment={(ref) => openResult("editResult", ref)}
                  onDeleteAssessment={(ref) => openResult("deleteResult", ref)}
                />
              )}
            </div>
          </section>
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
          notes={notes}
          results={results}
          deletion={deletion}
          // A sheet whose save ends late must not close the one that was opened meanwhile.
          onClose={() => setOverlay((shown) => (shown === overlay ? undefined : shown))}
          onWritten={onWritten}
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
