import { Pencil, UserX } from "lucide-react";
import { useState } from "react";
import { Link, useLocation, useSearch } from "wouter";
import { linkTo } from "@/shell/addresses";
import { isArchivedClassroom } from "@/shell/classroom/active-classroom";
import { useActiveClassroom } from "@/shell/classroom/use-active-classroom";
import { buttonClass } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { EmptyState } from "@/shell/controls/empty-state";
import { PageHeader } from "@/shell/controls/page-header";
import type { StudentEvidence } from "./student-evidence";
import { StudentProfile } from "./student-profile";
import type { TimelineFilter } from "./timeline-events";
import { useStudentEvidence } from "./use-student-evidence";

/** Everything recorded about one student, to be read in the corridor before the parents arrive. */
export function StudentProfilePage() {
  const id = new URLSearchParams(useSearch()).get("id") ?? "";
  const { evidence: current, isLoading, error } = useStudentEvidence(id);
  // Whoever was just deleted stays on the screen until the list has come.
  const [deleted, setDeleted] = useState<StudentEvidence>();
  const evidence = deleted ?? current;
  const [, navigate] = useLocation();
  const { classrooms, isHydrated } = useActiveClassroom();
  const [filter, setFilter] = useState<TimelineFilter>("all");
  const [isAssessmentOpen, setAssessmentOpen] = useState(true);

  const student = isHydrated ? evidence?.student : undefined;
  const isArchived = isArchivedClassroom(classrooms.find(({ id }) => id === student?.classroomId));

  return (
    <div className="page">
      <PageHeader
        title="پروفایل دانش‌آموز"
        showBack
        action={student && !isArchived && <EditLink studentId={student.id} />}
      />
      {evidence && student ? (
        <StudentProfile
          // Open sheets and running writes belong to the student they were meant for.
          key={student.id}
          evidence={evidence}
          isArchived={isArchived}
          onDeleted={() => {
            setDeleted(evidence);
            navigate(linkTo("/students"), { replace: true });
          }}
          filter={filter}
          onFilterChange={setFilter}
          isAssessmentOpen={isAssessmentOpen}
          onAssessmentToggle={() => setAssessmentOpen(!isAssessmentOpen)}
        />
      ) : isLoading || evidence ? (
        <>
          <div className="skeleton h-18" />
          <div className="skeleton h-30 rounded-lg" />
          <div className="skeleton h-64 rounded-lg" />
        </>
      ) : (
        <EmptyState
          icon={UserX}
          title={error ?? "دانش‌آموز یافت نشد"}
          description="از فهرست دانش‌آموزان یکی را انتخاب کن"
        >
          <Link href={linkTo("/students")} className={cn(buttonClass({ size: "lg" }), "mt-3")}>
            رفتن به فهرست دانش‌آموزان
          </Link>
        </EmptyState>
      )}
    </div>
  );
}

function EditLink({ studentId }: { studentId: string }) {
  return (
    <Link
      href={linkTo("/student/edit", { id: studentId })}
      aria-label="ویرایش"
      className={buttonClass({ variant: "secondary", size: "icon" })}
    >
      <Pencil aria-hidden />
    </Link>
  );
}
