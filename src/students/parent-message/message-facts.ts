import type { ParentMessageInput } from "@/ai/prompts/parent-message";
import type { StudentContext } from "@/ai/request/student-context";
import { homeworkService } from "@/assessment/homework-service";
import { isBehavior } from "@/roster/behavior-service";
import { getPerformanceLabel } from "@/shell/controls/performance-levels";
import type { GradingScale, ParentMessageType, PerformanceLevel } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { formatDateShort } from "@/store/rules/dates";
import { formatScore, gradingScaleFor, scoreOf } from "@/store/rules/scores";
import { byNewestDate } from "@/store/rules/text-order";

const HIGHLIGHTS = 3;
const QUESTIONS = 3;
const EXAMS = 2;

type Facts = Partial<ParentMessageInput>;
type Student = Pick<StudentContext, "student" | "classroomId" | "grade">;

/** What the records say of a student for one type of message, or why there is nothing to say. */
type MessageFacts = { facts: Facts } | { warning: string };

export function readMessageFacts(type: ParentMessageType, context: Student): Promise<MessageFacts> {
  return READERS[type](context);
}

const READERS: Readonly<Record<ParentMessageType, (context: Student) => Promise<MessageFacts>>> = {
  homework: readHomework,
  absence: readAbsence,
  behavior: readBehavior,
  progress: readProgress,
};

/** The latest that the student was given. */
async function readHomework({ student, classroomId }: Student): Promise<MessageFacts> {
  const given = await homeworkService.getRecentHomework(classroomId);
  const latest = given.find(
    ({ assignedStudentIds = [] }) => !assignedStudentIds.length || assignedStudentIds.includes(student.id),
  );
  if (!latest) return { facts: {} };
  const subject = await repositories.subject.getById(latest.subjectId);
  return { facts: { homeworkTitle: latest.title, subjectName: subject?.name } };
}

async function readAbsence({ student }: Student): Promise<MessageFacts> {
  const rows = (await repositories.attendance.getByStudentId(student.id)).sort(byNewestDate);
  for (const { status, date } of rows) {
    if (status !== "present") {
      return { facts: { attendanceIssue: status, attendanceDate: formatDateShort(date) } };
    }
  }
  return { warning: "این دانش‌آموز اخیراً غیبت یا تأخیری نداشته" };
}

async function readBehavior({ student }: Student): Promise<MessageFacts> {
  const notes = await repositories.studentNote.getByStudentId(student.id);
  const points = notes.filter(isBehavior).sort(byNewestDate);
  const positiveCount = points.filter((note) => note.type === "positive").length;
  return {
    facts: {
      positiveCount,
      negativeCount: points.length - positiveCount,
      behaviorHighlights: points.slice(0, HIGHLIGHTS).map((note) => note.title ?? ""),
    },
  };
}

async function readProgress({ student, grade }: Student): Promise<MessageFacts> {
  const [questions, results, teacher] = await Promise.all([
    repositories.classroomQuestion.getByStudent(student.id),
    repositories.examResult.getByStudent(student.id),
    repositories.teacher.getCurrent(),
  ]);
  const exams = await Promise.all(
    results.map(async ({ examId, level, score }) => {
      const exam = await repositories.exam.getById(examId);
      return exam ? [{ date: exam.date, level, score }] : [];
    }),
  );
  const scale = gradingScaleFor(grade === undefined ? null : { grade }, teacher);
  const latest = (rows: readonly Result[], count: number) =>
    [...rows]
      .sort(byNewestDate)
      .slice(0, count)
      .map((row) => resultText(row, scale))
      .join("، ") || undefined;
  const questionSummary = latest(
    questions.map(({ date, performanceLevel, score }) => ({ date, level: performanceLevel, score })),
    QUESTIONS,
  );
  const examSummary = latest(exams.flat(), EXAMS);
  if (questionSummary || examSummary) return { facts: { questionSummary, examSummary } };
  return { warning: "هنوز پرسش کلاسی یا آزمونی برای این دانش‌آموز ثبت نشده" };
}

interface Result {
  date: string;
  level: PerformanceLevel;
  score?: number | null | undefined;
}

function resultText(result: Result, scale: GradingScale): string {
  const score = scale === "numeric20" ? scoreOf(result) : undefined;
  return score === undefined ? getPerformanceLabel(result.level) : `${formatScore(score)} از ۲۰`;
}
