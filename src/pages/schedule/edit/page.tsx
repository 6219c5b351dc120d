import { ScheduleEditPage } from "@/timetable/editor/schedule-edit-page";

export default function Page() {
  return <ScheduleEditPage />;
}
