import { TeacherMonthReportPage } from "@/reports/teacher-month/teacher-month-page";

export default function Page() {
  return <TeacherMonthReportPage />;
}
