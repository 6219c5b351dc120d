import { STEP_NOTE_LABEL, stepNoteTypes } from "@/content/model/plan-labels";
import type { StepNote } from "@/store/core/records";
import { stepNoteLook } from "../step-note-config";
import { changeAt, removeAt } from "./list-changes";
import { AddButton, ChoiceSelect, ItemActions, PartHeading, TextBlock } from "./plan-fields";

interface NotesEditorProps {
  label: string;
  hint?: string;
  notes: readonly StepNote[];
  addLabel?: string;
  onChange: (notes: StepNote[]) => void;
}

export function NotesEditor({ label, hint, notes, addLabel = "افزودن نکته", onChange }: NotesEditorProps) {
  return (
    <div className="grid gap-2">
      <PartHeading label={label} hint={hint} />
      {notes.map(({ type, text }, place) => {
        const look = stepNoteLook(type);
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: the notes change while they are typed.
          <div key={place} className="grid gap-2 rounded-md bg-muted p-2">
            <div className="flex items-center gap-2 ps-1">
              {look && <look.icon aria-hidden className={look.iconClass} />}
              <div className="min-w-0 flex-1">
                <ChoiceSelect
                  aria-label="نوع نکته"
                  choices={stepNoteTypes()}
                  labels={STEP_NOTE_LABEL}
                  value={type}
                  onChange={(chosen) => onChange(changeAt(notes, place, { type: chosen }))}
                />
              </div>
              <ItemActions
                remove="حذف این نکته"
                place={place}
                count={notes.length}
                onRemove={() => onChange(removeAt(notes, place))}
              />
            </div>
            <TextBlock
              rows={2}
              aria-label="متن نکته"
              placeholder="متن نکته — بدون خواندن متن گام هم باید معنا بدهد"
              value={text}
              onChange={(changed) => onChange(changeAt(notes, place, { text: changed }))}
            />
          </div>
        );
      })}
      <AddButton onClick={() => onChange([...notes, { type: "rationale", text: "" }])}>{addLabel}</AddButton>
    </div>
  );
}
