import { fillTeacherName } from "@/ai/prompts/briefing";
import type { AiErrorCode } from "@/ai/request/call-ai";
import { repositories } from "@/store/repositories/repositories";
import { getTodayString } from "@/store/rules/dates";
import type { HomeLesson } from "@/teaching/home/home-today-data";
import { homeTodayService } from "@/teaching/home/home-today-service";
import { dailyBriefingGenerator } from "./daily-briefing-generator";
import {
  type DailyBriefing,
  isQuotaUsedUp,
  readBriefing,
  rememberUsedUpQuota,
  writeBriefing,
} from "./stored-briefing";

export interface BriefingInput {
  classroomId: string;
  teacherName: string;
  /** As the home page shows it. */
  todayDate: string;
  lessons: readonly HomeLesson[];
  progressAlertsEnabled: boolean;
}

export type BriefingView =
  { state: "ready"; briefing: DailyBriefing } | { state: "silent" } | { state: "error"; error: AiErrorCode };

type BriefingAnswer = BriefingView | { state: "aborted" };

/** The request of each classroom that the model is still answering. */
const running = new Map<string, Promise<BriefingAnswer>>();

export const dailyBriefingFlow = {
  /** Shows the day's stored briefing, or has one written. */
  async open(input: BriefingInput, isCancelled: () => boolean): Promise<BriefingAnswer> {
    const briefing = readBriefing(input.classroomId);
    if (briefing) return { state: "ready", briefing };
    const mustAsk = input.lessons.length > 0 && (await hasStudents(input.classroomId));
    if (isCancelled()) return { state: "aborted" };
    return mustAsk && isQuotaUsedUp() ? { state: "silent" } : dailyBriefingFlow.generate(input, isCancelled);
  },

  async generate(input: BriefingInput, isCancelled: () => boolean): Promise<BriefingAnswer> {
    const { classroomId, teacherName, lessons } = input;
    const isEmpty = !(await hasStudents(classroomId));
    if (isCancelled()) return { state: "aborted" };
    if (isEmpty || !lessons.length) {
      return { state: "ready", briefing: (isEmpty ? withoutStudents : withoutLessons)(teacherName) };
    }

    const earlier = running.get(classroomId);
    if (earlier) {
      const answer = await earlier;
      // The showing that had begun it went away before anything was sent.
      return answer.state === "aborted" ? dailyBriefingFlow.generate(input, isCancelled) : answer;
    }
    const request = ask(input, isCancelled).finally(() => running.delete(classroomId));
    running.set(classroomId, request);
    return request;
  },
};

async function ask(input: BriefingInput, isCancelled: () => boolean): Promise<BriefingAnswer> {
  const { classroomId, teacherName, todayDate, lessons, progressAlertsEnabled } = input;
  const [extras, homework] = await Promise.all([
    homeTodayService.getDailyBriefingExtras(classroomId, lessons),
    repositories.homework.getByClassroomId(classroomId),
  ]);
  if (isCancelled()) return { state: "aborted" };
  const today = getTodayString();
  const behind = progressAlertsEnabled ? lessons.filter((lesson) => lesson.progressStatus === "behind") : [];
  const result = await dailyBriefingGenerator.generateBriefing(
    {
      ...extras,
      todayDate,
      lessonsToday: lessons.length,
      behindSubjects: behind.map((lesson) => lesson.subjectName),
      pendingHomework: homework.filter(({ dueDate }) => dueDate === today).length,
    },
    classroomId,
  );
  if (!result.ok) {
    if (result.error === "quota_exceeded") rememberUsedUpQuota();
    return { state: "error", error: result.error };
  }
  const briefing = { ...result.data, greeting: fillTeacherName(result.data.greeting, teacherName) };
  writeBriefing(classroomId, briefing);
  return { state: "ready", briefing };
}

async function hasStudents(classroomId: string): Promise<boolean> {
  const students = await repositories.student.getByClassroomId(classroomId).catch(() => []);
  return students.length > 0;
}

const withoutStudents = (teacherName: string): DailyBriefing => ({
  greeting: fillTeacherName("{{name}} عزیز، این کلاس هنوز دانش‌آموزی ندارد.", teacherName),
  points: ["دانش‌آموزان را ثبت کن تا خلاصه‌ی هوشمند روزت از روی کلاس خودت ساخته شود."],
});

const withoutLessons = (teacherName: string): DailyBriefing => ({
  greeting: fillTeacherName("{{name}} عزیز، امروز زنگ درسی در برنامه‌ات نیست.", teacherName),
  points: ["از روزت لذت ببر؛ خلاصه‌ی هوشمند روز درسی بعد اینجا منتظرت است."],
});
