import type { GradingScale, Student } from "@/store/core/records";
import { ParentMeetingSheet } from "@/students/meetings/parent-meeting-sheet";
import { DeleteRecordSheet } from "./delete-record-sheet";
import { DeleteStudentDialog } from "./delete-student-dialog";
import { EditResultSheet } from "./edit-result-sheet";
import { NoteSheet, type NoteTarget } from "./note-sheet";
import type { useDeleteStudent, useResultEdits, useStudentNotes } from "./profile-writes";
import type { ResultEditTarget } from "./result-edit-target";

/** The sheet or dialog that is open, with what it is about. */
export interface Overlay {
  kind: "note" | "meeting" | "editResult" | "deleteResult" | "deleteStudent";
  /** Undefined for a new note. */
  note?: NoteTarget;
  result?: ResultEditTarget;
}

interface ProfileOverlaysProps {
  student: Student;
  overlay: Overlay | undefined;
  scale: GradingScale;
  notes: ReturnType<typeof useStudentNotes>;
  results: ReturnType<typeof useResultEdits>;
  deletion: ReturnType<typeof useDeleteStudent>;
  onClose: () => void;
  onWritten: () => void;
}

/** All stay mounted while closed and while the page reads again: what is typed in them must not be lost. */
export function ProfileOverlays(props: ProfileOverlaysProps) {
  const { student, overlay, scale, notes, results, deletion, onClose, onWritten } = props;
  return (
    <>
      <NoteSheet
        open={overlay?.kind === "note"}
        studentId={student.id}
        target={overlay?.note}
        isSubmitting={notes.isSubmitting}
        onClose={onClose}
        onAdd={notes.addNote}
        onUpdate={notes.updateNote}
      />
      <ParentMeetingSheet
        open={overlay?.kind === "meeting"}
        presetStudentId={student.id}
        onClose={onClose}
        onSaved={onWritten}
      />
      <EditResultSheet
        open={overlay?.kind === "editResult"}
        target={overlay?.result}
        scale={scale}
        isSaving={results.isSubmitting}
        onClose={onClose}
        onSave={results.update}
      />
      <DeleteRecordSheet
        open={overlay?.kind === "deleteResult"}
        title="حذف نتیجه"
        name={overlay?.result?.label}
        onClose={onClose}
        onConfirm={async () => overlay?.result && results.remove(overlay.result.ref)}
      />
      <DeleteStudentDialog
        open={overlay?.kind === "deleteStudent"}
        fullName={`${student.firstName} ${student.lastName}`}
        isDeleting={deletion.isLoading}
        onConfirm={() => deletion.remove(student.id)}
        onClose={onClose}
      />
    </>
  );
}
