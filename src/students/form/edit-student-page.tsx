import { type ReactNode, useEffect, useState } from "react";
import { useLocation, useSearch } from "wouter";
import { studentService } from "@/roster/student-service";
import { linkTo } from "@/shell/addresses";
import { useActiveClassroom } from "@/shell/classroom/use-active-classroom";
import { backOrReplace } from "@/shell/controls/back-button";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { PageHeader } from "@/shell/controls/page-header";
import { errorSentence } from "@/shell/error-sentence";
import type { Student } from "@/store/core/records";
import { schoolFileOf, schoolLockOf } from "@/store/rules/school-link";
import { DuplicateNameDialog } from "./duplicate-name-dialog";
import { StudentForm } from "./student-form";
import { useStudentUpdate } from "./use-student-save";

export function EditStudentPage() {
  const id = new URLSearchParams(useSearch()).get("id") ?? "";
  return (
    <div className="page">
      <PageHeader title="ویرایش دانش‌آموز" showBack />
      <div className="grid w-full max-w-2xl gap-4 lg:max-w-4xl">
        <EditStudent key={id} id={id} />
      </div>
    </div>
  );
}

function EditStudent({ id }: { id: string }) {
  const { isHydrated } = useActiveClassroom();
  const [student, setStudent] = useState<Student>();
  const [error, setError] = useState<string>();
  useEffect(() => {
    studentService.getProfile(id).then(
      (profile) => setStudent(profile.student),
      (cause) => setError(errorSentence(cause, "خطا در بارگذاری دانش‌آموز")),
    );
  }, [id]);

  if (student && isHydrated) return <FilledForm student={student} />;
  return error ? <ErrorBanner>{error}</ErrorBanner> : <Placeholder />;
}

function Placeholder(): ReactNode {
  return (
    <div className="grid gap-5">
      <p className="sr-only">در حال بارگذاری فرم...</p>
      {[1, 2, 3, 4, 5].map((row) => (
        <div key={row} className="skeleton h-12" />
      ))}
    </div>
  );
}

function FilledForm({ student }: { student: Student }) {
  const [, navigate] = useLocation();
  const { classrooms } = useActiveClassroom();
  const { update, confirmDuplicate, dismissDuplicate, pendingDuplicate, isLoading, error } =
    useStudentUpdate(student);
  const classroom = classrooms.find(({ id }) => id === student.classroomId);
  const leave = () => backOrReplace(navigate, linkTo("/student", { id: student.id }));
  return (
    <>
      {error && <ErrorBanner>{error}</ErrorBanner>}
      <StudentForm
        defaultValues={student}
        submitLabel="ذخیره تغییرات"
        isLoading={isLoading}
        schoolLock={schoolLockOf(student, classroom)}
        schoolFile={schoolFileOf(student)}
        onSubmit={(values) => update(student.id, values, leave)}
      />
      <DuplicateNameDialog
        open={!!pendingDuplicate}
        isLoading={isLoading}
        error={error}
        onConfirm={() => void confirmDuplicate(student.id, leave)}
        onDismiss={dismissDuplicate}
      >
        دانش‌آموز دیگری با نام «{pendingDuplicate?.firstName} {pendingDuplicate?.lastName}» در این کلاس ثبت شده
        است. اگر واقعاً دو دانش‌آموز هم‌نام داری، می‌توانی تغییرات را ذخیره کنی.
      </DuplicateNameDialog>
    </>
  );
}
