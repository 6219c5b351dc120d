import { Calendar, FileDown, Plus } from "lucide-react";
import { useMemo, useState } from "react";
import { Button } from "@/shell/controls/button";
import { EmptyState } from "@/shell/controls/empty-state";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { SectionHeading } from "@/shell/controls/section-heading";
import { useLaterView } from "@/shell/use-later-view";
import { useLiveStore } from "@/shell/use-live-store";
import { useToday } from "@/shell/use-today";
import { joinSameLessons, type TeacherWeek } from "@/timetable/model/teacher-week";
import type { LessonSlotTarget } from "./lesson-slot-form";
import { LessonSlotSheet } from "./lesson-slot-sheet";
import { TeacherWeekGrid } from "./teacher-week-grid";
import { TEACHER_WEEK_ERROR, teacherWeekStore } from "./teacher-week-store";

/** The lessons of all current classrooms in one week, each of which can be changed here. */
export function TeacherWeekView({ startsAtToday }: { startsAtToday: boolean }) {
  const { data: snapshot, isLoading, error } = useLiveStore(teacherWeekStore, useToday());
  const [target, setTarget] = useState<LessonSlotTarget>();
  const data = useMemo(
    () => snapshot.data && { ...snapshot.data, week: joinSameLessons(snapshot.data.week) },
    [snapshot.data],
  );
  if (isLoading) return <WeekPlaceholder />;
  if (error || !data) {
    return <ErrorBanner>{error ?? TEACHER_WEEK_ERROR}</ErrorBanner>;
  }
  const { week } = data;
  return (
    <section className="grid grid-cols-[minmax(0,1fr)] gap-3">
      <SectionHeading end={<DownloadButton week={week} />}>برنامه‌ی هفتگی من</SectionHeading>
      {week.sessionCount > 0 ? (
        <TeacherWeekGrid
          week={week}
          startsAtToday={startsAtToday}
          onAdd={(dayOfWeek, lessonOrder) => setTarget({ mode: "add", dayOfWeek, lessonOrder })}
          onOpen={(entry) => setTarget({ mode: "edit", entry })}
        />
      ) : (
        <div className="card">
          <EmptyState icon={Calendar} tone="lagoon" title="هنوز جلسه‌ای در برنامه‌ی کلاس‌ها نیست">
            <Button className="mt-3" onClick={() => setTarget({ mode: "add", dayOfWeek: 1 })}>
              <Plus />
              افزودن جلسه
            </Button>
          </EmptyState>
        </div>
      )}
      <LessonSlotSheet target={target} data={data} onClose={() => setTarget(undefined)} />
    </section>
  );
}

/** The sheet outlives the button: lessons that go while it is open don't take it away. */
function DownloadButton({ week }: { week: TeacherWeek }) {
  const [isOpen, setOpen] = useState(false);
  const PdfSheet = useLaterView(
    () => import("@/timetable/export/teacher-week-pdf-sheet").then((module) => module.TeacherWeekPdfSheet),
    isOpen,
  );
  return (
    <>
      {week.sessionCount > 0 && (
        <Button variant="quiet" size="sm" onClick={() => setOpen(true)}>
          <FileDown size={16} />
          دانلود
        </Button>
      )}
      {PdfSheet && <PdfSheet open={isOpen} onOpenChange={setOpen} week={week} />}
    </>
  );
}

function WeekPlaceholder() {
  return (
    <div className="grid gap-3 pt-12">
      {[1, 2, 3].map((block) => (
        <div key={block} className="skeleton h-49 rounded-lg" />
      ))}
    </div>
  );
}
