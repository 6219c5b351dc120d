import { useState } from "react";
import { useSearch } from "wouter";
import { NoStudentsState } from "@/roster/no-students-state";
import { useActiveClassroom } from "@/shell/classroom/use-active-classroom";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { PageHeader } from "@/shell/controls/page-header";
import { archivedAtOf, currentClassroomsOf } from "@/store/rules/classrooms";
import { choiceOfToday } from "./period-field";
import { ALL_STUDENTS, type ReportCardChoices, ReportCardForm } from "./report-card-form";
import { SelectField } from "./select-field";
import { useReportCardData } from "./use-report-card-data";

/** Report cards to print, made on this device. */
export function ReportCardPage() {
  const student = new URLSearchParams(useSearch()).get("student");
  const { classroom: active, classrooms } = useActiveClassroom();
  const [classroomId, setClassroomId] = useState<string>();
  const [choices, setChoices] = useState<ReportCardChoices>(() => ({
    studentId: student ?? ALL_STUDENTS,
    period: choiceOfToday(),
  }));
  const choose = (changes: Partial<ReportCardChoices>) => setChoices((now) => ({ ...now, ...changes }));

  const current = currentClassroomsOf(classrooms);
  // While she looks at an archived class the field would else be empty over that class's cards.
  const offered = active && archivedAtOf(active) ? [active, ...current] : current;
  const classroom = offered.find(({ id }) => id === classroomId) ?? active ?? offered[0];
  const { data, hasFailed } = useReportCardData(classroom);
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
      {data?.source.students.some(({ isActive }) => isActive) && (
        <ReportCardForm data={data} choices={choices} choose={choose} />
      )}
      {data?.source.students.every(({ isActive }) => !isActive) && (
        <NoStudentsState purpose="گرفتن کارنامه" />
      )}
      {classroom && !data && !hasFailed && (
        <>
          <div className="skeleton h-40 rounded-lg" />
          <div className="skeleton h-96 rounded-lg" />
        </>
      )}
    </div>
  );
}
