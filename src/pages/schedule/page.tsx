import { SchedulePage } from "@/timetable/week/schedule-page";

export default function Page() {
  return <SchedulePage />;
}
