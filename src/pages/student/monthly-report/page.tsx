import { StudentMonthPage } from "@/reports/student-month/student-month-page";

export default function Page() {
  return <StudentMonthPage />;
}
