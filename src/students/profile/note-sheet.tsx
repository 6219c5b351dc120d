import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { TeacherError } from "@/store/core/teacher-error";
import { AddNoteForm, type StudentNoteValues } from "@/students/notes/add-note-form";
import type { Refusal } from "./profile-writes";

/** A stored note or point whose words are being edited. */
export interface NoteTarget {
  id: string;
  text: string;
  source: "behavior" | "note";
}

interface NoteSheetProps {
  open: boolean;
  studentId: string;
  /** Undefined for a new note. */
  target: NoteTarget | undefined;
  isSubmitting: boolean;
  onClose: () => void;
  onAdd: (values: StudentNoteValues) => Promise<Refusal>;
  onUpdate: (noteId: string, content: string | undefined) => Promise<Refusal>;
}

const TITLES = { behavior: "ویرایش توضیح امتیاز", note: "ویرایش یادداشت" };

export function NoteSheet({
  open,
  studentId,
  target,
  isSubmitting,
  onClose,
  onAdd,
  onUpdate,
}: NoteSheetProps) {
  async function save(values: StudentNoteValues) {
    const refusal = await (target ? onUpdate(target.id, textOf(target, values)) : onAdd(values));
    // The form keeps what was typed and shows the sentence.
    if (refusal) throw new TeacherError(refusal);
    onClose();
  }

  return (
    <ResponsiveSheet
      open={open}
      onClose={onClose}
      title={target ? TITLES[target.source] : "یادداشت جدید"}
      // A thumb that strays beside the sheet must not throw a written note away.
      closeOnBackdropClick={false}
    >
      <AddNoteForm
        key={target?.id ?? "new"}
        // A point without a reason begins with an empty text, as a new note does, but no principal will see it.
        studentId={target ? undefined : studentId}
        isSubmitting={isSubmitting}
        initialContent={target?.text}
        onSubmit={save}
      />
    </ResponsiveSheet>
  );
}

/** A point that loses its reason is still a point: the missing text brings its fixed words back. */
function textOf({ source }: NoteTarget, { content }: StudentNoteValues): string | undefined {
  return source === "behavior" && !content.trim() ? undefined : content;
}
