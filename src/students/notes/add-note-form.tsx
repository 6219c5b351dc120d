import { Building2, Mic } from "lucide-react";
import { useId, useState } from "react";
import { Button } from "@/shell/controls/button";
import { Checkbox } from "@/shell/controls/checkbox";
import { cn } from "@/shell/controls/cn";
import { ActionError } from "@/shell/controls/field";
import { fieldClass } from "@/shell/controls/input";
import { createNoteSchema } from "./create-note-schema";
import { NOTE_TAG_TEXT } from "./note-school-tag";
import { useNoteSchoolTag } from "./use-note-school-tag";
import { useSpeechRecognition } from "./use-speech-recognition";

export interface StudentNoteValues {
  content: string;
  title?: string;
  forPrincipal?: boolean;
}

interface AddNoteFormProps {
  /** Lets a note be marked for the principal of this student's school. Undefined for what can't be. */
  studentId: string | undefined;
  isSubmitting: boolean;
  /** Why the note could not be stored. */
  error?: string;
  /** Gives true once the note is stored; until then the form keeps what was typed. */
  onSubmit: (values: StudentNoteValues) => Promise<boolean>;
  /** A text here means that a note is being edited. */
  initialContent?: string;
  submitLabel?: string;
}

/** Writes or edits a note about a student. Give each student and each edited note a form of its own. */
export function AddNoteForm({
  studentId,
  isSubmitting,
  error: refusal,
  onSubmit,
  initialContent = "",
  submitLabel,
}: AddNoteFormProps) {
  const id = useId();
  const isEditing = initialContent !== "";
  const [content, setContent] = useState(initialContent);
  const [forPrincipal, setForPrincipal] = useState(false);
  const [fault, setFault] = useState<string>();
  const error = fault ?? refusal;
  const dictation = useSpeechRecognition();
  const { linked, notesOn } = useNoteSchoolTag(studentId);

  function write(text: string) {
    setContent(text);
    setFault(undefined);
  }

  async function dictate() {
    const heard = await dictation.start();
    if (!heard) return;
    setContent((current) => {
      const next = `${current.trim()} ${heard}`.trim();
      setFault(faultOf({ content: next }));
      return next;
    });
  }

  async function submit() {
    const values = { content, forPrincipal };
    const found = faultOf(values);
    setFault(found);
    if (found || !(await onSubmit(values)) || isEditing) return;
    setContent("");
    setForPrincipal(false);
  }

  return (
    <form
      noValidate
      className="grid gap-3"
      onSubmit={(event) => {
        event.preventDefault();
        if (!isSubmitting) void submit();
      }}
    >
      <div className="relative">
        <textarea
          rows={3}
          aria-label={isEditing ? "ویرایش یادداشت" : "یادداشت جدید"}
          placeholder={isEditing ? "ویرایش یادداشت..." : "یادداشت جدید..."}
          aria-invalid={error ? true : undefined}
          aria-describedby={error ? `${id}-error` : undefined}
          className={cn(
            fieldClass,
            "field-sizing-content max-h-60 min-h-28 resize-none",
            dictation.canDictate && "pe-14",
          )}
          value={content}
          onChange={(event) => write(event.target.value)}
        />
        {dictation.canDictate && (
          <Button
            variant="ghost"
            size="icon"
            aria-label={isEditing ? "دیکته‌کردن ویرایش" : "دیکته‌کردن یادداشت"}
            aria-pressed={dictation.isListening}
            className={cn(
              "absolute end-1.5 bottom-2.5",
              dictation.isListening && "animate-pulse bg-destructive text-on-destructive",
            )}
            onClick={dictate}
          >
            <Mic />
          </Button>
        )}
      </div>
      {error && <ActionError id={`${id}-error`}>{error}</ActionError>}
      {linked && !isEditing && (
        // biome-ignore lint/a11y/noLabelWithoutControl: the checkbox is the label's first child.
        <label className="flex items-start gap-3 rounded-md border border-line p-3">
          <Checkbox checked={forPrincipal} onChange={(event) => setForPrincipal(event.target.checked)} />
          <span className="grid gap-0.5">
            <span className="flex items-center gap-1.5 font-semibold text-sm">
              <Building2 aria-hidden className="size-4" />
              {NOTE_TAG_TEXT.label}
            </span>
            <span className="text-muted-foreground text-xs">
              {notesOn ? NOTE_TAG_TEXT.on : NOTE_TAG_TEXT.off}
            </span>
          </span>
        </label>
      )}
      <Button type="submit" className="w-full" busy={isSubmitting}>
        {labelOf(isEditing, isSubmitting, submitLabel)}
      </Button>
    </form>
  );
}

function faultOf(values: StudentNoteValues): string | undefined {
  return createNoteSchema.safeParse(values).error?.issues[0]?.message;
}

function labelOf(isEditing: boolean, isSubmitting: boolean, submitLabel: string | undefined): string {
  if (isSubmitting) return isEditing ? "در حال ذخیره..." : "در حال ثبت...";
  return submitLabel ?? (isEditing ? "ذخیره تغییرات" : "ثبت یادداشت");
}
