import { DailyNotesPage } from "@/reports/notes/daily-notes-page";

export default function Page() {
  return <DailyNotesPage />;
}
