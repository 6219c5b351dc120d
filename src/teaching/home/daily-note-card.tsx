import { History, Mic, Plus, Square, Volume2 } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { Link } from "wouter";
import { linkTo } from "@/shell/addresses";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { ActionError } from "@/shell/controls/field";
import { NoteField } from "@/shell/controls/note-field";
import { useSpeech } from "@/shell/controls/use-speech";
import { useSpeechRecognition } from "@/students/notes/use-speech-recognition";
import { OtherDayNoteSheet } from "./other-day-note-sheet";
import { useHomeDailyNote } from "./use-home-daily-note";

const SPEECH_ID = "daily-note";

interface DailyNoteCardProps {
  classroomId: string;
  date: string;
}

/** The teacher's own words about the day. Each classroom takes a card with its own `key`. */
export function DailyNoteCard(props: DailyNoteCardProps) {
  const [isOtherDayOpen, setOtherDayOpen] = useState(false);
  return (
    <>
      <NoteOfToday key={props.date} {...props} onOtherDay={() => setOtherDayOpen(true)} />
      {/* Apart from today's note: it stays open when that turns to a new day. */}
      <OtherDayNoteSheet
        open={isOtherDayOpen}
        classroomId={props.classroomId}
        onClose={() => setOtherDayOpen(false)}
      />
    </>
  );
}

/** Stored while she writes. */
function NoteOfToday({ classroomId, date, onOtherDay }: DailyNoteCardProps & { onOtherDay: () => void }) {
  const { note, error, isRefused, saveNote, storeNow } = useHomeDailyNote(classroomId, date);
  const speech = useSpeech();
  const dictation = useSpeechRecognition();
  const isReading = speech.speakingId === SPEECH_ID;

  // While the phone listens, the note may change elsewhere.
  const latest = useRef(note);
  useEffect(() => {
    latest.current = note;
  }, [note]);
  async function dictate() {
    const heard = await dictation.start();
    if (heard) saveNote(`${latest.current?.trim()} ${heard}`.trim());
  }

  return (
    <section className="card grid gap-3 p-4">
      <header className="flex flex-wrap items-center gap-1">
        <h2 className="grow font-bold text-lg">یادداشت روز</h2>
        <Button
          variant="quiet"
          size="sm"
          aria-label="یادداشت روز دیگر"
          onClick={() => {
            storeNow();
            onOtherDay();
          }}
        >
          <Plus />
          روز دیگر
        </Button>
        <Button asChild variant="ghost" size="icon">
          <Link href={linkTo("/reports/notes")} aria-label="تاریخچه‌ی یادداشت‌ها">
            <History />
          </Link>
        </Button>
        {speech.canSpeak && note?.trim() && (
          <Button
            variant="ghost"
            size="icon"
            aria-label={isReading ? "توقف خواندن" : "خواندن یادداشت"}
            onClick={() => (isReading ? speech.stop() : speech.speak(note, SPEECH_ID))}
          >
            {isReading ? <Square /> : <Volume2 />}
          </Button>
        )}
        {dictation.canDictate && (
          <Button
            variant="ghost"
            size="icon"
            disabled={note === undefined}
            aria-label={dictation.isListening ? "در حال شنیدن..." : "دیکته‌کردن یادداشت"}
            className={cn(dictation.isListening && "animate-pulse text-destructive-foreground")}
            onClick={dictate}
          >
            <Mic />
          </Button>
        )}
      </header>
      {error ? (
        <ErrorBanner>{error}</ErrorBanner>
      ) : note === undefined ? (
        <div className="skeleton h-28" />
      ) : (
        <NoteField placeholder="یادداشت امروز..." value={note} onType={saveNote} onBlur={storeNow} />
      )}
      {isRefused ? (
        <ActionError>ذخیره نشد — دوباره تلاش کن</ActionError>
      ) : (
        <p className="text-muted-foreground text-xs">به طور خودکار ذخیره می‌شود</p>
      )}
    </section>
  );
}
