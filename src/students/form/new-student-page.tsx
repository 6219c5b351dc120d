import { useLocation } from "wouter";
import { linkTo } from "@/shell/addresses";
import { returnTo } from "@/shell/controls/back-button";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { PageHeader } from "@/shell/controls/page-header";
import { DuplicateNameDialog } from "./duplicate-name-dialog";
import { StudentForm } from "./student-form";
import { useStudentCreate } from "./use-student-save";

export function NewStudentPage() {
  const [, navigate] = useLocation();
  const { create, confirmDuplicate, dismissDuplicate, pendingDuplicate, isLoading, error } =
    useStudentCreate();
  const showList = () => returnTo(navigate, linkTo("/students"));
  return (
    <div className="page">
      <PageHeader title="دانش‌آموز جدید" showBack />
      <div className="grid w-full max-w-2xl gap-4 lg:max-w-4xl">
        {error && <ErrorBanner>{error}</ErrorBanner>}
        <StudentForm
          submitLabel="افزودن دانش‌آموز"
          isLoading={isLoading}
          onSubmit={(values) => create(values, showList)}
        />
      </div>
      <DuplicateNameDialog
        open={!!pendingDuplicate}
        isLoading={isLoading}
        onConfirm={() => void confirmDuplicate(showList)}
        onDismiss={dismissDuplicate}
      >
        دانش‌آموزی با نام «{pendingDuplicate?.firstName} {pendingDuplicate?.lastName}» قبلاً در این کلاس ثبت شده
        است. اگر واقعاً دو دانش‌آموز هم‌نام دارید، می‌توانی ثبت را ادامه دهی.
      </DuplicateNameDialog>
    </div>
  );
}
