import { useState } from "react";
import { behaviorService } from "@/roster/behavior-service";
import { StudentPickerSheet } from "@/roster/student-picker-sheet";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { useWrite } from "@/shell/use-write";
import { AddNoteForm, type StudentNoteValues } from "@/students/notes/add-note-form";

interface StudentNoteSheetsProps {
  open: boolean;
  onClose: () => void;
}

/** First the student, then the note. */
export function StudentNoteSheets({ open, onClose }: StudentNoteSheetsProps) {
  const [student, setStudent] = useState<{ id: string; name: string }>();

  return (
    <>
      <StudentPickerSheet
        open={open}
        title="یادداشت برای کدام دانش‌آموز؟"
        onClose={onClose}
        onSelect={(id, name) => {
          onClose();
          setStudent({ id, name });
        }}
      />
      <ResponsiveSheet
        open={student !== undefined}
        onClose={() => setStudent(undefined)}
        title={student ? `یادداشت برای ${student.name}` : "یادداشت دانش‌آموز"}
        // A thumb that strays beside the sheet must not throw a written note away.
        closeOnBackdropClick={false}
      >
        {student && (
          <NoteForm
            key={student.id}
            studentId={student.id}
            // By then the sheet may be open for somebody else.
            onStored={() => setStudent((current) => (current === student ? undefined : current))}
          />
        )}
      </ResponsiveSheet>
    </>
  );
}

function NoteForm({ studentId, onStored }: { studentId: string; onStored: () => void }) {
  const { isBusy, error, run } = useWrite();

  async function save({ content, title, forPrincipal }: StudentNoteValues) {
    const isStored = await run(
      () => behaviorService.addNote(studentId, content, title, forPrincipal),
      () => "یادداشت ذخیره نشد — دوباره تلاش کن",
    );
    if (isStored) onStored();
    return isStored;
  }

  return <AddNoteForm studentId={studentId} isSubmitting={isBusy} error={error} onSubmit={save} />;
}
