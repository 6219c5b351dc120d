import { NotebookPen } from "lucide-react";
import { useState } from "react";
import { Link } from "wouter";
import { linkTo } from "@/shell/addresses";
import { getActiveClassroomId } from "@/shell/classroom/active-classroom";
import { EmptyState, emptyStateActionClass } from "@/shell/controls/empty-state";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { PageHeader } from "@/shell/controls/page-header";
import { useSpeech } from "@/shell/controls/use-speech";
import { useLiveQuery } from "@/shell/use-live-query";
import type { DailyNote } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { DailyNoteRow } from "./daily-note-row";
import { DeleteNoteSheet } from "./delete-note-sheet";

async function readNotes(): Promise<DailyNote[]> {
  const classroomId = await getActiveClassroomId();
  return classroomId ? repositories.dailyNote.getByClassroom(classroomId) : [];
}

/** All that the teacher has written about her days, the latest first. */
export function DailyNotesPage() {
  const { data, error } = useLiveQuery(readNotes, [], { errorMessage: "خطا در بارگذاری اطلاعات" });
  const speech = useSpeech();
  const [deleted, setDeleted] = useState<DailyNote>();
  /** Each note keeps what is typed into it, though she turns to another one or it is emptied elsewhere. */
  const [typed, setTyped] = useState<Readonly<Record<string, string | undefined>>>({});
  const notes = data?.filter(({ id, content }) => content?.trim() || typed[id] !== undefined);
  return (
    <div className="page">
      <PageHeader title="یادداشت‌های روزانه" showBack />
      {error && <ErrorBanner>{error}</ErrorBanner>}
      {!notes &&
        !error &&
        [1, 2, 3, 4].map((card) => <div key={card} className="skeleton h-28 rounded-lg" />)}
      {notes?.length === 0 && (
        <EmptyState
          icon={NotebookPen}
          tone="sun"
          title="هنوز یادداشتی ثبت نشده"
          description="یادداشت روز را از خانه بنویس؛ همه‌ی یادداشت‌ها اینجا جمع می‌شود"
        >
          <Link href={linkTo("/home")} className={emptyStateActionClass}>
            رفتن به خانه
          </Link>
        </EmptyState>
      )}
      {notes?.map((note) => (
        <DailyNoteRow
          key={note.id}
          note={note}
          typed={typed[note.id]}
          onType={(text) => setTyped((texts) => ({ ...texts, [note.id]: text }))}
          speech={speech}
          onDelete={() => setDeleted(note)}
        />
      ))}
      <DeleteNoteSheet note={deleted} onClose={() => setDeleted(undefined)} />
    </div>
  );
}
