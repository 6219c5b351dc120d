import { useState } from "react";
import { behaviorService } from "@/roster/behavior-service";
import { StudentPickerSheet } from "@/roster/student-picker-sheet";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { AddNoteForm, type StudentNoteValues } from "@/students/notes/add-note-form";

interface StudentNoteSheetsProps {
  open: boolean;
  onClose: () => void;
}

/** First the student, then the note. */
export function StudentNoteSheets({ open, onClose }: StudentNoteSheetsProps) {
  const [student, setStudent] = useState<{ id: string; name: string }>();
  const [isSubmitting, setSubmitting] = useState(false);

  async function save({ content, title, forPrincipal }: StudentNoteValues) {
    if (!student) return;
    setSubmitting(true);
    try {
      await behaviorService.addNote(student.id, content, title, forPrincipal);
      // By now the sheet may be open for somebody else.
      setStudent((current) => (current === student ? undefined : current));
    } finally {
      setSubmitting(false);
    }
  }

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
          <AddNoteForm key={student.id} studentId={student.id} isSubmitting={isSubmitting} onSubmit={save} />
        )}
      </ResponsiveSheet>
    </>
  );
}
