import { AttendanceTodayPage } from "@/students/attendance/attendance-today-page";

export default function Page() {
  return <AttendanceTodayPage />;
}
