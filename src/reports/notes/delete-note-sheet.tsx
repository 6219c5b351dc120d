import { Button } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { useWrite } from "@/shell/use-write";
import type { DailyNote } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";

interface DeleteNoteSheetProps {
  /** Undefined while the sheet is closed. */
  note: DailyNote | undefined;
  onClose: () => void;
}

export function DeleteNoteSheet({ note, onClose }: DeleteNoteSheetProps) {
  return (
    <ResponsiveSheet open={note !== undefined} onClose={onClose} title="حذف یادداشت" maxWidthClass="max-w-sm">
      {note && <DeleteQuestion key={note.id} note={note} onClose={onClose} />}
    </ResponsiveSheet>
  );
}

function DeleteQuestion({ note: { classroomId, date }, onClose }: { note: DailyNote; onClose: () => void }) {
  const { isBusy, error, run } = useWrite();

  /** A day has one note, whatever it says: an empty one is as good as none. */
  async function remove() {
    const isDeleted = await run(
      () => repositories.dailyNote.upsert(classroomId, date, ""),
      () => "حذف نشد — دوباره تلاش کن",
    );
    if (isDeleted) onClose();
  }

  return (
    <div className="grid gap-2">
      <p className="pb-2">این یادداشت حذف می‌شود. آیا مطمئنید؟</p>
      {error && <ActionError>{error}</ActionError>}
      <Button variant="destructive" size="lg" busy={isBusy} onClick={remove}>
        حذف
      </Button>
      <Button variant="secondary" size="lg" disabled={isBusy} onClick={onClose}>
        انصراف
      </Button>
    </div>
  );
}
