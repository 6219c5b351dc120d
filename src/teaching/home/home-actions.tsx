import { memo, useCallback, useState } from "react";
import { isArchivedClassroom } from "@/shell/classroom/active-classroom";
import { useLaterView } from "@/shell/use-later-view";
import type { Classroom } from "@/store/core/records";
import { QuickActions } from "./quick-actions";

const loadAttendance = () =>
  import("@/students/attendance/today-attendance-sheet").then((module) => module.TodayAttendanceSheet);
const loadBehavior = () =>
  import("@/students/behavior/behavior-sheet").then((module) => module.BehaviorSheet);
const loadHomework = () =>
  import("@/assessment/homework/new-homework-sheet").then((module) => module.NewHomeworkSheet);
const loadNotes = () => import("./student-note-sheets").then((module) => module.StudentNoteSheets);
const loadMakeup = () =>
  import("@/teaching/makeup/makeup-teaching-sheet").then((module) => module.MakeupTeachingSheet);
const loadMessage = () =>
  import("@/students/parent-message/message-to-parents").then((module) => module.MessageToParents);

type Sheet = "attendance" | "behavior" | "homework" | "note" | "teaching" | "message";

/** The tiles with the sheets that they open. A tap in a sheet changes the page's counts, but draws nothing here anew. */
export const HomeActions = memo(function HomeActions({ classroom }: { classroom: Classroom }) {
  const [sheet, setSheet] = useState<Sheet>();
  // Kept the same, so that a tap in the attendance draws only its own row anew.
  const close = useCallback(() => setSheet(undefined), []);
  const openAttendance = useCallback(() => setSheet("attendance"), []);
  const AttendanceSheet = useLaterView(loadAttendance, sheet === "attendance");
  const BehaviorSheet = useLaterView(loadBehavior, sheet === "behavior");
  const HomeworkSheet = useLaterView(loadHomework, sheet === "homework");
  const NoteSheets = useLaterView(loadNotes, sheet === "note");
  const MessageSheets = useLaterView(loadMessage, sheet === "message");
  const MakeupSheet = useLaterView(loadMakeup, sheet === "teaching");

  return (
    <>
      <QuickActions
        archived={isArchivedClassroom(classroom)}
        onAttendance={openAttendance}
        onBehavior={() => setSheet("behavior")}
        onHomework={() => setSheet("homework")}
        onStudentNote={() => setSheet("note")}
        onTeaching={() => setSheet("teaching")}
        onParentMessage={() => setSheet("message")}
      />
      {AttendanceSheet && (
        <AttendanceSheet open={sheet === "attendance"} onClose={close} onOpen={openAttendance} />
      )}
      {BehaviorSheet && <BehaviorSheet open={sheet === "behavior"} onClose={close} />}
      {HomeworkSheet && <HomeworkSheet open={sheet === "homework"} onClose={close} />}
      {NoteSheets && <NoteSheets open={sheet === "note"} onClose={close} />}
      {MessageSheets && <MessageSheets open={sheet === "message"} onClose={close} />}
      {MakeupSheet && <MakeupSheet open={sheet === "teaching"} classroomId={classroom.id} onClose={close} />}
    </>
  );
});
