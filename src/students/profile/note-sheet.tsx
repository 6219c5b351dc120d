import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { AddNoteForm, type StudentNoteValues } from "@/students/notes/add-note-form";
import { useStudentNotes } from "./profile-writes";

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
  onClose: () => void;
}

const TITLES = { behavior: "ویرایش توضیح امتیاز", note: "ویرایش یادداشت" };

export function NoteSheet({ open, ...form }: NoteSheetProps) {
  const { target, onClose } = form;
  return (
    <ResponsiveSheet
      open={open}
      onClose={onClose}
      title={target ? TITLES[target.source] : "یادداشت جدید"}
      // A thumb that strays beside the sheet must not throw a written note away.
      closeOnBackdropClick={false}
    >
      <NoteForm key={target?.id ?? "new"} {...form} />
    </ResponsiveSheet>
  );
}

function NoteForm({ studentId, target, onClose }: Omit<NoteSheetProps, "open">) {
  const { addNote, updateNote, isSubmitting, error } = useStudentNotes(studentId);

  async function save(values: StudentNoteValues) {
    // Saved as it was opened, it would take back what another device has written since.
    const isStored =
      values.content === target?.text ||
      (await (target ? updateNote(target.id, textOf(target, values)) : addNote(values)));
    if (isStored) onClose();
    return isStored;
  }

  return (
    <AddNoteForm
      // A point without a reason begins with an empty text, as a new note does, but no principal will see it.
      studentId={target ? undefined : studentId}
      isSubmitting={isSubmitting}
      error={error}
      initialContent={target?.text}
      onSubmit={save}
    />
  );
}

/** A point that loses its reason is still a point: the missing text brings its fixed words back. */
function textOf({ source }: NoteTarget, { content }: StudentNoteValues): string | undefined {
  return source === "behavior" && !content.trim() ? undefined : content;
}
