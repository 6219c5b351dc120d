import { useState } from "react";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { subjectColorVar } from "@/shell/controls/subject-colors";
import { subjectIcons } from "@/shell/controls/subject-icons";
import { useLiveQuery } from "@/shell/use-live-query";
import type { Subject } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { chapterName } from "@/store/rules/chapter-name";
import { getTodayString } from "@/store/rules/dates";
import { subjectsForClassroom } from "@/store/rules/subject-filters";
import { ChapterStep } from "./chapter-step";
import { TopicsStep } from "./topics-step";

interface MakeupTeachingSheetProps {
  open: boolean;
  classroomId: string;
  onClose: () => void;
}

/** The way from the subjects to the topics. A chapter that she has left is still known to the history. */
interface Place {
  step: "subject" | "chapter" | "topics";
  subject?: Subject;
  chapter?: number;
}

/** Records what was taught on an earlier day, and corrects the state of single topics. */
export function MakeupTeachingSheet({ open, classroomId, onClose }: MakeupTeachingSheetProps) {
  const [{ step, subject, chapter }, setPlace] = useState<Place>({ step: "subject" });
  /** Of the session that she records: it may have gone through several chapters. */
  const [date, setDate] = useState(getTodayString);
  const [wasOpen, setWasOpen] = useState(open);
  if (open !== wasOpen) {
    setWasOpen(open);
    if (open) {
      setPlace({ step: "subject" });
      setDate(getTodayString());
    }
  }

  return (
    <ResponsiveSheet
      open={open}
      onClose={onClose}
      title={titleOf({ step, subject, chapter })}
      maxWidthClass="max-w-lg"
      bodyClassName="grid gap-3"
    >
      {step === "subject" || !subject ? (
        <SubjectStep
          classroomId={classroomId}
          onChoose={(chosen) => setPlace({ step: "chapter", subject: chosen })}
        />
      ) : step === "chapter" || chapter === undefined ? (
        <ChapterStep
          classroomId={classroomId}
          subject={subject}
          lastChapter={chapter}
          onBack={() => setPlace({ step: "subject" })}
          onChoose={(chosen) => setPlace({ step: "topics", subject, chapter: chosen })}
        />
      ) : (
        <TopicsStep
          classroomId={classroomId}
          subject={subject}
          chapter={chapter}
          date={date}
          onDate={setDate}
          onBack={() => setPlace({ step: "chapter", subject, chapter })}
        />
      )}
    </ResponsiveSheet>
  );
}

function titleOf({ step, subject, chapter }: Place): string {
  if (step === "subject" || !subject) return "ثبت تدریس جبرانی";
  return step === "chapter" || chapter === undefined
    ? subject.name
    : `${subject.name} — ${chapterName(chapter)}`;
}

async function readSubjects(classroomId: string): Promise<Subject[] | null> {
  const classroom = await repositories.classroom.getById(classroomId);
  return classroom && subjectsForClassroom(await repositories.subject.getByGrade(classroom.grade), classroom);
}

interface SubjectStepProps {
  classroomId: string;
  onChoose: (subject: Subject) => void;
}

function SubjectStep({ classroomId, onChoose }: SubjectStepProps) {
  const { data: subjects = [], error } = useLiveQuery(readSubjects, [classroomId], {
    errorMessage: "خطا در بارگذاری اطلاعات",
  });
  if (error) return <ErrorBanner>{error}</ErrorBanner>;
  return (
    <ul className="grid grid-cols-2 gap-2">
      {subjects.map((subject) => {
        const Icon = subjectIcons[subject.icon];
        return (
          <li key={subject.id} className="grid">
            <button
              type="button"
              className="option press flex min-h-14 items-center gap-2.5 px-3.5 py-2 text-start font-semibold text-sm"
              onClick={() => onChoose(subject)}
            >
              {Icon && <Icon aria-hidden style={{ color: subjectColorVar(subject.color) }} />}
              {subject.name}
            </button>
          </li>
        );
      })}
    </ul>
  );
}
