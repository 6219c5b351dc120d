import { useCallback, useState } from "react";
import { pageIsIdle } from "@/platform/idle";
import { teacherNounFa } from "@/roster/teacher-noun";
import { isArchivedClassroom } from "@/shell/classroom/active-classroom";
import { useActiveClassroom } from "@/shell/classroom/use-active-classroom";
import { useLaterView } from "@/shell/use-later-view";
import { useLiveStore } from "@/shell/use-live-store";
import { useToday } from "@/shell/use-today";
import { createLiveQueryStore, HOME_STORE_KEEP_ALIVE_MS } from "@/store/core/live-query-store";
import { repositories } from "@/store/repositories/repositories";
import { formatDateFull } from "@/store/rules/dates";
import { HomeHeader } from "./home-header";
import { QuickActions } from "./quick-actions";
import { TodayLessons } from "./today-lessons";

const teacherNameStore = createLiveQueryStore({
  fetch: async () => (await repositories.teacher.getCurrent())?.fullName,
  fallback: "",
  fingerprint: (name) => name,
  keepAliveMs: HOME_STORE_KEEP_ALIVE_MS,
});

const loadUpdates = async () => {
  await pageIsIdle();
  return (await import("@/content/packages/content-update-banner")).ContentUpdateBanner;
};
const loadAttendance = () =>
  import("@/students/attendance/today-attendance-sheet").then((module) => module.TodayAttendanceSheet);
const loadBehavior = () =>
  import("@/students/behavior/behavior-sheet").then((module) => module.BehaviorSheet);
const loadNotes = () => import("./student-note-sheets").then((module) => module.StudentNoteSheets);

type Sheet = "attendance" | "behavior" | "note";

/** The day of the active classroom and the way to its daily records. */
export function HomePage() {
  const today = useToday();
  const { classroom } = useActiveClassroom();
  const { data: fullName, isLoading } = useLiveStore(teacherNameStore);
  const [sheet, setSheet] = useState<Sheet>();
  // Kept the same, so that a tap in the attendance draws only its own row anew.
  const close = useCallback(() => setSheet(undefined), []);
  const openAttendance = useCallback(() => setSheet("attendance"), []);
  const ContentUpdateBanner = useLaterView(loadUpdates, true);
  const AttendanceSheet = useLaterView(loadAttendance, sheet === "attendance");
  const BehaviorSheet = useLaterView(loadBehavior, sheet === "behavior");
  const NoteSheets = useLaterView(loadNotes, sheet === "note");
  if (!classroom) return null;

  return (
    <div className="page">
      <HomeHeader
        displayDate={formatDateFull(today)}
        teacherName={isLoading ? "" : fullName || teacherNounFa(classroom.grade)}
        classroomTitle={classroom.name}
      />
      {ContentUpdateBanner && <ContentUpdateBanner />}
      <div className="page-columns lg:grid-cols-2">
        <TodayLessons today={today} />
        <QuickActions
          archived={isArchivedClassroom(classroom)}
          onAttendance={openAttendance}
          onBehavior={() => setSheet("behavior")}
          onStudentNote={() => setSheet("note")}
        />
      </div>
      {AttendanceSheet && (
        <AttendanceSheet open={sheet === "attendance"} onClose={close} onOpen={openAttendance} />
      )}
      {BehaviorSheet && <BehaviorSheet open={sheet === "behavior"} onClose={close} />}
      {NoteSheets && <NoteSheets open={sheet === "note"} onClose={close} />}
    </div>
  );
}
