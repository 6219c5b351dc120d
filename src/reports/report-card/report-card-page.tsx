import { useState } from "react";
import { useSearch } from "wouter";
import { NoStudentsState } from "@/roster/no-students-state";
import { useActiveClassroom } from "@/shell/classroom/use-active-classroom";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { PageHeader } from "@/shell/controls/page-header";
import { useLiveQuery } from "@/shell/use-live-query";
import { repositories } from "@/store/repositories/repositories";
import { archivedAtOf, currentClassroomsOf } from "@/store/rules/classrooms";
import { choiceOfToday } from "./period-field";
import { FileOutcome } from "./report-card-actions";
import { ALL_STUDENTS, type ReportCardChoices, ReportCardForm } from "./report-card-form";
import { SelectField } from "./select-field";
import { useReportCardAction } from "./use-report-card-action";
import { useReportCardData } from "./use-report-card-data";

async function readClassroomOf(studentId: string | null) {
  const student = studentId ? await repositories.student.getById(studentId) : null;
  return student && repositories.classroom.getById(student.classroomId);
}

/** Report cards to print, made on this device. */
export function ReportCardPage() {
  const student = new URLSearchParams(useSearch()).get("student");
  const { classroom: active, classrooms } = useActiveClassroom();
  const { data: classroomOfStudent, isLoading } = useLiveQuery(readClassroomOf, [student]);
  const [classroomId, setClassroomId] = useState<string>();
  const [choices, setChoices] = useState<ReportCardChoices>(() => ({
    studentId: student ?? ALL_STUDENTS,
    period: choiceOfToday(),
  }));
  const choose = (changes: Partial<ReportCardChoices>) => setChoices((now) => ({ ...now, ...changes }));

  // Offered beside this year's classes while she looks at it, or comes from the profile of one of its students.
  const archived = [classroomOfStudent, active].find((classroom) => archivedAtOf(classroom));
  const current = currentClassroomsOf(classrooms);
  const offered = archived ? [archived, ...current] : current;
  const chosen = offered.find(({ id }) => id === classroomId) ?? archived ?? active ?? offered[0];
  const classroom = isLoading ? undefined : chosen;
  const { data, hasFailed } = useReportCardData(classroom);
  const hasStudents = data?.source.students.some(({ isActive }) => isActive);
  // Here, for a file is still being made when she turns to another class.
  const action = useReportCardAction();
  return (
    <div className="page">
      <PageHeader title="کارنامه‌ی چاپی" showBack />
      {offered.length > 1 && (
        <SelectField
          label="کلاس"
          title="انتخاب کلاس"
          options={offered.map(({ id, name }) => ({ value: id, label: name }))}
          value={classroom?.id}
          onChange={(id) => {
            setClassroomId(id);
            choose({ studentId: ALL_STUDENTS, templateId: undefined });
          }}
        />
      )}
      {hasFailed && <ErrorBanner>خطا در بارگذاری اطلاعات</ErrorBanner>}
      {data && hasStudents ? (
        <ReportCardForm data={data} choices={choices} choose={choose} action={action} />
      ) : (
        <FileOutcome {...action} />
      )}
      {data && !hasStudents && <NoStudentsState purpose="گرفتن کارنامه" />}
      {classroom && !data && !hasFailed && (
        <>
          <div className="skeleton h-40 rounded-lg" />
          <div className="skeleton h-96 rounded-lg" />
        </>
      )}
    </div>
  );
}
