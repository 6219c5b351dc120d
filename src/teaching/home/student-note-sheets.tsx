import { useState } from "react";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { AddNoteForm, type StudentNoteValues } from "@/students/screens/add-note-form";
import { StudentPickerSheet } from "@/students/screens/student-picker-sheet";
import { behaviorService } from "@/students/services/behavior-service";

interface StudentNoteSheetsProps {
  open: boolean;
  onClose: () => void;
}

/** First the student, then the note. */
export function StudentNoteSheets({ open, onClose }: StudentNoteSheetsProps) {
  const [student, setStudent] = useState<{ id: string; name: string }>();
  const [isWriting, setWriting] = useState(false);
  const [isSubmitting, setSubmitting] = useState(false);

  async function save({ content, title, forPrincipal }: StudentNoteValues) {
    if (!student) return;
    setSubmitting(true);
    try {
      await behaviorService.addNote(student.id, content, title, forPrincipal);
      setWriting(false);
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
          setWriting(true);
        }}
      />
      <ResponsiveSheet
        open={isWriting}
        onClose={() => setWriting(false)}
        title={student ? `یادداشت برای ${student.name}` : "یادداشت دانش‌آموز"}
      >
        {student && (
          <AddNoteForm key={student.id} studentId={student.id} isSubmitting={isSubmitting} onSubmit={save} />
        )}
      </ResponsiveSheet>
    </>
  );
}
