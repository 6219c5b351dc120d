import { Check, Pencil, Square, Trash2, Volume2, X } from "lucide-react";
import { useState } from "react";
import { usePendingWork } from "@/shell/classroom/use-pending-work";
import { ActionError } from "@/shell/controls/field";
import { NoteField } from "@/shell/controls/note-field";
import { RowAction } from "@/shell/controls/row-action";
import { useFocusBack } from "@/shell/controls/use-focus-back";
import type { useSpeech } from "@/shell/controls/use-speech";
import { useWrite } from "@/shell/use-write";
import type { DailyNote } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { formatDateFull } from "@/store/rules/dates";

interface DailyNoteRowProps {
  note: DailyNote;
  /** Undefined while the note isn't being edited. */
  typed: string | undefined;
  onType: (text: string | undefined) => void;
  speech: ReturnType<typeof useSpeech>;
  onDelete: () => void;
}

export function DailyNoteRow({ note, typed, onType, speech, onDelete }: DailyNoteRowProps) {
  const { id, classroomId, date, content } = note;
  const { error, run, clearError } = useWrite();
  const [opened, setOpened] = useState(content);
  const editButton = useFocusBack(typed !== undefined);
  usePendingWork(typed !== undefined && typed !== content, `daily-note-${id}`, "ویرایش یادداشت روزانه");

  function stopEditing() {
    onType(undefined);
    clearError();
  }

  async function save() {
    const text = typed?.trim();
    if (!text) return;
    // Stored as it was opened, it would take back what was written elsewhere since.
    if (typed === opened) return stopEditing();
    const isSaved = await run(
      () => repositories.dailyNote.upsert(classroomId, date, text),
      () => "ذخیره نشد — دوباره تلاش کن",
    );
    if (isSaved) stopEditing();
  }

  const isReading = speech.speakingId === id;
  return (
    <article className="card grid gap-1 px-4 pt-1.5 pb-4">
      <header className="flex items-center">
        <h2 className="min-w-0 flex-1 font-semibold text-muted-foreground text-sm">{formatDateFull(date)}</h2>
        {speech.canSpeak && (
          <RowAction
            icon={isReading ? Square : Volume2}
            label={isReading ? "توقف خواندن" : "خواندن یادداشت"}
            onClick={() => (isReading ? speech.stop() : speech.speak(content, id))}
          />
        )}
        {typed === undefined ? (
          <>
            <RowAction
              ref={editButton}
              icon={Pencil}
              label="ویرایش"
              onClick={() => {
                setOpened(content);
                onType(content);
              }}
            />
            <RowAction icon={Trash2} label="حذف" onClick={onDelete} />
          </>
        ) : (
          <>
            <RowAction icon={Check} label="ذخیره" onClick={save} />
            <RowAction icon={X} label="انصراف" onClick={stopEditing} />
          </>
        )}
      </header>
      {typed === undefined ? (
        <p className="wrap-anywhere whitespace-pre-line">{content}</p>
      ) : (
        <NoteField autoFocus placeholder="متن یادداشت" value={typed} onType={onType} />
      )}
      {error && <ActionError>{error}</ActionError>}
    </article>
  );
}
