import { getActiveClassroomId } from "@/shell/classroom/active-classroom";
import { createLiveQueryStore } from "@/store/core/live-query-store";
import type { Subject, TeachingProgress, WeeklySchedule } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { UNKNOWN_SUBJECT } from "@/store/rules/unknown-subject";
import type { ScheduleDayView, ScheduleLessonView } from "@/timetable/model/combined-week";
import { TEACHER_WEEK_DAYS } from "@/timetable/model/teacher-week";

/** A subject of the timetable and how far its teaching has come. */
export interface SubjectTeachingStatus {
  subjectId: string;
  subjectName: string;
  subjectColor: string;
  /** Null until a lesson was recorded. */
  completedTopics: number | null;
  targetTopics: number | null;
  status?: TeachingProgress["status"];
  lastTeachingDate: string | null;
}

export interface SchedulePageData {
  /** Saturday to Wednesday, also days without lessons. */
  weeklySchedule: ScheduleDayView[];
  /** What needs the teacher's attention first. */
  teachingStatus: SubjectTeachingStatus[];
  /** Absent while the weeks don't alternate. */
  rotationAnchor?: string;
}

const STATUS_ORDER = ["behind", "onTrack", "ahead"];

export const schedulePageService = {
  async getSchedulePageData(classroomId: string): Promise<SchedulePageData> {
    const [rows, progress, subjects, classroom] = await Promise.all([
      repositories.weeklySchedule.getByClassroomId(classroomId),
      repositories.teachingProgress.getByClassroomId(classroomId),
      repositories.subject.getAll(),
      repositories.classroom.getById(classroomId),
    ]);
    const subjectById = new Map(subjects.map((subject) => [subject.id, subject]));
    const progressBySubject = new Map(progress.map((row) => [row.subjectId, row]));
    const taughtSubjects = [...new Set(rows.map((row) => row.subjectId))];
    return {
      weeklySchedule: TEACHER_WEEK_DAYS.map((day) => ({
        ...day,
        lessons: rows
          .filter((row) => row.dayOfWeek === day.dayOfWeek)
          .sort((a, b) => a.lessonOrder - b.lessonOrder)
          .map((row) => lessonOf(row, subjectById.get(row.subjectId))),
      })),
      teachingStatus: taughtSubjects
        .map((id) => statusOf(id, subjectById.get(id), progressBySubject.get(id)))
        .sort((a, b) => rankOf(a) - rankOf(b)),
      ...(classroom?.rotationAnchor && { rotationAnchor: classroom.rotationAnchor }),
    };
  },
};

/** The active classroom's timetable. Without an active classroom there are no data, and that is no error. */
export const schedulePageStore = createLiveQueryStore<{ data: SchedulePageData | null }>({
  async fetch() {
    const id = await getActiveClassroomId();
    return { data: id ? await schedulePageService.getSchedulePageData(id) : null };
  },
  fallback: { data: null },
  fingerprint: JSON.stringify,
  errorMessage: "خطا در بارگذاری برنامه",
});

function lessonOf(row: WeeklySchedule, subject: Subject | undefined): ScheduleLessonView {
  const { id, subjectId, lessonOrder, startTime, endTime, weekParity } = row;
  return {
    scheduleId: id,
    subjectId,
    subjectName: subject?.name ?? UNKNOWN_SUBJECT.name,
    subjectColor: subject?.color || UNKNOWN_SUBJECT.color,
    subjectIcon: subject?.icon || "📚",
    lessonOrder,
    startTime,
    endTime,
    ...(weekParity && { weekParity }),
  };
}

function statusOf(
  subjectId: string,
  subject: Subject | undefined,
  progress: TeachingProgress | undefined,
): SubjectTeachingStatus {
  return {
    subjectId,
    subjectName: subject?.name ?? UNKNOWN_SUBJECT.name,
    subjectColor: subject?.color || UNKNOWN_SUBJECT.color,
    completedTopics: progress?.completedTopics ?? null,
    targetTopics: progress?.targetTopics ?? null,
    ...(progress && { status: progress.status }),
    lastTeachingDate: progress?.lastTeachingDate ?? null,
  };
}

function rankOf({ status }: SubjectTeachingStatus): number {
  const rank = STATUS_ORDER.indexOf(status ?? "");
  return rank < 0 ? STATUS_ORDER.length : rank;
}
