import { useState } from "react";
import { create } from "zustand";
import { usePendingWork } from "@/shell/classroom/use-pending-work";
import { Button } from "@/shell/controls/button";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { ActionError } from "@/shell/controls/field";
import { NoteField } from "@/shell/controls/note-field";
import { Notice } from "@/shell/controls/notice";
import { PersianDatePicker } from "@/shell/controls/persian-date-picker";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { useWrite } from "@/shell/use-write";
import { getTodayString, toJalali } from "@/store/rules/dates";
import { monthDates, monthOf, shiftMonth } from "@/store/rules/jalali-months";
import { useNoteOfDay } from "./use-note-of-day";

interface OtherDayNoteSheetProps {
  open: boolean;
  classroomId: string;
  onClose: () => void;
}

/** Writes the note of any day in the past year. */
export function OtherDayNoteSheet({ open, classroomId, onClose }: OtherDayNoteSheetProps) {
  const [date, setDate] = useState("");
  const today = getTodayString();
  return (
    <ResponsiveSheet open={open} onClose={onClose} title="یادداشت روز دیگر" bodyClassName="grid gap-3">
      <PersianDatePicker
        label="کدام روز؟"
        value={date}
        onChange={setDate}
        min={yearBefore(today)}
        max={today}
        isClearable={false}
      />
      <DayNoteForm key={date} open={open} classroomId={classroomId} date={date} onClose={onClose} />
    </ResponsiveSheet>
  );
}

/** The same day of the Jalali year before, or the last of its month. */
function yearBefore(date: string): string | undefined {
  const days = monthDates(shiftMonth(monthOf(date), -12));
  return days[toJalali(date).jd - 1] ?? days.at(-1);
}

interface TypedNote {
  text: string;
  /** What was stored at its last letter. */
  over: string | undefined;
}

/** By classroom and day. Each text stays with its day until it is stored, also when the sheet closes. */
const useTypedNotes = create<Readonly<Record<string, TypedNote | undefined>>>(() => ({}));

/** Without a date it only waits for one. */
function DayNoteForm({ open, classroomId, date, onClose }: OtherDayNoteSheetProps & { date: string }) {
  const key = `${classroomId} ${date}`;
  const { content, error, write } = useNoteOfDay(classroomId, date);
  const [isTyping, setTyping] = useState(false);
  const kept = useTypedNotes((notes) => notes[key]);
  // Left from an earlier opening, it gives way to what was stored elsewhere since.
  const typed = isTyping || kept?.over === content ? kept : undefined;
  const storing = useWrite();
  const [isStored, setStored] = useState(false);
  usePendingWork(open && typed !== undefined, "other-day-note", "یادداشت روز دیگر");

  const text = typed?.text ?? content ?? "";
  const isReady = date !== "" && content !== undefined;

  async function save() {
    const isStored = await storing.run(
      () => write(text.trim()),
      () => "ذخیره نشد — دوباره تلاش کن",
    );
    if (!isStored) return;
    setStored(true);
    // What was typed meanwhile isn't stored yet.
    if (useTypedNotes.getState()[key] === typed) useTypedNotes.setState({ [key]: undefined });
  }

  return (
    <>
      {error ? (
        <ErrorBanner>{error}</ErrorBanner>
      ) : (
        <NoteField
          placeholder="یادداشت این روز..."
          disabled={!isReady}
          value={text}
          onType={(next) => {
            setStored(false);
            setTyping(true);
            useTypedNotes.setState({ [key]: { text: next, over: content } });
          }}
        />
      )}
      {storing.error && <ActionError>{storing.error}</ActionError>}
      <output className="contents">{isStored && <Notice tone="success">یادداشت ذخیره شد</Notice>}</output>
      <div className="flex gap-2">
        <Button variant="secondary" onClick={onClose}>
          انصراف
        </Button>
        <Button
          className="flex-1"
          disabled={!isReady || !text.trim()}
          busy={storing.isBusy}
          onClick={() => void save()}
        >
          {storing.isBusy ? "در حال ذخیره..." : "ذخیره"}
        </Button>
      </div>
    </>
  );
}
