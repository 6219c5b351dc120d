import { FileText } from "lucide-react";
import { EmptyState } from "@/shell/controls/empty-state";
import type { ExpectationTable } from "../expectation-table";

interface ExamTableNoticeProps {
  status: Exclude<ExpectationTable["status"], "ready">;
  /** Assessed by what the children do. */
  isActivitySubject: boolean;
}

/** Why there is no table of expectations, and what to do about it. */
export function ExamTableNotice({ status, isActivitySubject }: ExamTableNoticeProps) {
  return (
    <div className="card">
      <EmptyState icon={FileText} tone="sky" {...wordsOf(status, isActivitySubject)} />
    </div>
  );
}

function wordsOf(status: ExamTableNoticeProps["status"], isActivitySubject: boolean) {
  if (status === "no-content") {
    return {
      title: "برای این درس محتوای جدول انتظارات ساخته نشده",
      description: "طرح درس را از کتابخانه‌ی محتوا باز کن تا فعال شود",
    };
  }
  if (status === "no-activities") {
    return {
      title: "هنوز فعالیتی انتخاب نکرده‌ای",
      description: "از بالای صفحه یکی از فعالیت‌ها را انتخاب کن تا جدول انتظارات ساخته شود",
    };
  }
  if (isActivitySubject) {
    return {
      title: "برای این فعالیت‌ها هنوز هدفی در طرح درس ثبت نشده",
      description: "فعالیت دیگری را انتخاب کن یا بخش‌های بیشتر محتوا را از کتابخانه دریافت کن",
    };
  }
  return {
    title: "جدول انتظارات این درس خالی است",
    description: "فصل را انتخاب کن یا طرح درس را از کتابخانه‌ی محتوا باز کن",
  };
}
