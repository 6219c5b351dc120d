import { AttendanceReportPage } from "@/reports/attendance/attendance-report-page";

export default function Page() {
  return <AttendanceReportPage />;
}
