import type { ReactNode } from "react";

export interface StudentNoteValues {
  content: string;
  title?: string;
  forPrincipal?: boolean;
}

export interface AddNoteFormProps {
  studentId: string;
  isSubmitting: boolean;
  /** Resolves once the note is stored; only then is the form emptied. A rejection keeps what was typed and is shown. */
  onSubmit: (values: StudentNoteValues) => Promise<void>;
  /** A text here means that a note is being edited. */
  initialContent?: string;
  submitLabel?: string;
}

/** Writes or edits a note about a student. Give each student and each edited note a form of its own. Draws nothing yet. */
export function AddNoteForm(_props: AddNoteFormProps): ReactNode {
  return null;
}
