import { Button } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { useResultEdits, useStudentNotes } from "./profile-writes";
import type { AssessmentRef } from "./timeline-events";

export interface RecordToDelete {
  /** Points are notes, too. */
  kind: AssessmentRef["kind"] | "note";
  id: string;
  /** What the teacher calls it. */
  name: string;
}

interface DeleteRecordSheetProps {
  title?: string;
  studentId: string;
  /** Undefined while the sheet is closed. */
  record: RecordToDelete | undefined;
  onClose: () => void;
}

/** Asks before a record is deleted, and stays to say so when it could not be. */
export function DeleteRecordSheet({ title = "حذف رکورد", record, ...rest }: DeleteRecordSheetProps) {
  return (
    <ResponsiveSheet
      open={record !== undefined}
      onClose={rest.onClose}
      title={title}
      maxWidthClass="max-w-sm"
    >
      {record && <DeleteQuestion record={record} {...rest} />}
    </ResponsiveSheet>
  );
}

interface DeleteQuestionProps extends Pick<DeleteRecordSheetProps, "studentId" | "onClose"> {
  record: RecordToDelete;
}

function DeleteQuestion({ record: { kind, id, name }, studentId, onClose }: DeleteQuestionProps) {
  const notes = useStudentNotes(studentId);
  const results = useResultEdits();
  const { isSubmitting, error } = kind === "note" ? notes : results;

  async function confirm() {
    if (await (kind === "note" ? notes.deleteNote(id) : results.remove({ kind, id }))) onClose();
  }

  return (
    <div className="grid gap-2">
      <p className="wrap-anywhere pb-2">«{name}» حذف می‌شود. آیا مطمئنید؟</p>
      {error && <ActionError>{error}</ActionError>}
      <Button variant="destructive" size="lg" busy={isSubmitting} onClick={() => void confirm()}>
        حذف
      </Button>
      <Button variant="secondary" size="lg" onClick={onClose}>
        انصراف
      </Button>
    </div>
  );
}
