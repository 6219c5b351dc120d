import type { GradingScale, Student } from "@/store/core/records";
import { fullNameOf } from "@/store/rules/student-names";
import { ParentMeetingSheet } from "@/students/meetings/parent-meeting-sheet";
import { ParentMessageSheet } from "@/students/parent-message/parent-message-sheet";
import { DeleteRecordSheet } from "./delete-record-sheet";
import { DeleteStudentDialog } from "./delete-student-dialog";
import { EditResultSheet } from "./edit-result-sheet";
import { NoteSheet, type NoteTarget } from "./note-sheet";
import type { ResultEditTarget } from "./result-edit-target";

/** The sheet or dialog that is open, with what it is about. */
export interface Overlay {
  kind: "note" | "meeting" | "message" | "editResult" | "deleteResult" | "deleteStudent";
  /** Undefined for a new note. */
  note?: NoteTarget;
  result?: ResultEditTarget;
}

interface ProfileOverlaysProps {
  student: Student;
  overlay: Overlay | undefined;
  scale: GradingScale;
  onClose: () => void;
  onStudentDeleted: () => void;
}

/** All stay mounted while closed and while the page reads again: what is typed in them must not be lost. */
export function ProfileOverlays(props: ProfileOverlaysProps) {
  const { student, overlay, scale, onClose, onStudentDeleted } = props;
  return (
    <>
      <NoteSheet
        open={overlay?.kind === "note"}
        studentId={student.id}
        target={overlay?.note}
        onClose={onClose}
      />
      <ParentMeetingSheet open={overlay?.kind === "meeting"} presetStudentId={student.id} onClose={onClose} />
      <ParentMessageSheet
        open={overlay?.kind === "message"}
        studentId={student.id}
        studentName={fullNameOf(student)}
        onClose={onClose}
      />
      <EditResultSheet
        open={overlay?.kind === "editResult"}
        target={overlay?.result}
        scale={scale}
        onClose={onClose}
      />
      <DeleteRecordSheet
        title="حذف نتیجه"
        studentId={student.id}
        record={
          overlay?.kind === "deleteResult" && overlay.result
            ? { ...overlay.result.ref, name: overlay.result.label }
            : undefined
        }
        onClose={onClose}
      />
      <DeleteStudentDialog
        open={overlay?.kind === "deleteStudent"}
        student={student}
        onDeleted={onStudentDeleted}
        onClose={onClose}
      />
    </>
  );
}
