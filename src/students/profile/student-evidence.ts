import { buildExpectationDetails, type ExpectationDetail } from "@/assessment/expectation-details";
import { type AttendanceSummary, attendanceService } from "@/roster/attendance-service";
import { buildLastAssessedMap } from "@/roster/last-assessment";
import type {
  Attendance,
  Classroom,
  ClassroomQuestion,
  Exam,
  ExamResult,
  LessonContent,
  Student,
  StudentNote,
  Subject,
} from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { gradingScaleFor } from "@/store/rules/scores";
import { byNewestDate } from "@/store/rules/text-order";
import { buildTimelineEvents, type TimelineEvent } from "./timeline-events";

interface ExamWithResult {
  exam: Exam;
  result: ExamResult;
  expectationDetails: readonly ExpectationDetail[];
}

/** All that the year has recorded about one student. */
export interface StudentEvidence {
  student: Student;
  notes: readonly StudentNote[];
  positiveCount: number;
  negativeCount: number;
  /** The oldest day first. */
  attendanceRecords: readonly Attendance[];
  attendanceSummary: AttendanceSummary;
  /** Absent when the student was never assessed. */
  lastAssessedDate?: string;
  /** The newest first, as the exams. */
  questions: readonly ClassroomQuestion[];
  examWithResults: readonly ExamWithResult[];
  subjectMap: ReadonlyMap<string, Subject>;
  /** Those in which the student was assessed. */
  involvedSubjects: readonly Subject[];
  events: readonly TimelineEvent[];
}

/** Undefined when there is no such student, or no longer. */
export async function loadStudentEvidence(studentId: string): Promise<StudentEvidence | undefined> {
  const student = await repositories.student.getById(studentId);
  if (!student) return undefined;
  const [notes, attendance, asked, examResults, exams, meetings, subjects, classroom, teacher] =
    await Promise.all([
      repositories.studentNote.getByStudentId(studentId),
      repositories.attendance.getByStudentId(studentId),
      repositories.classroomQuestion.getByStudent(studentId),
      repositories.examResult.getByStudent(studentId),
      repositories.exam.getByClassroom(student.classroomId),
      repositories.parentMeeting.getByStudent(studentId),
      repositories.subject.getAll(),
      repositories.classroom.getById(student.classroomId),
      repositories.teacher.getCurrent(),
    ]);

  const questions = asked.sort(byNewestDate);
  const examWithResults = await withDetails(pairExams(exams, examResults), classroom);
  const assessments = [...questions, ...examWithResults.map(({ exam }) => exam)];
  const subjectMap = new Map(subjects.map((subject) => [subject.id, subject]));

  return {
    student,
    notes,
    positiveCount: notes.filter(({ type }) => type === "positive").length,
    negativeCount: notes.filter(({ type }) => type === "negative").length,
    attendanceRecords: attendance,
    attendanceSummary: attendanceService.getSummary(attendance),
    lastAssessedDate: buildLastAssessedMap(
      assessments.map(({ date, subjectId }) => ({ studentId, date, subjectId })),
    ).get(studentId),
    questions,
    examWithResults,
    subjectMap,
    involvedSubjects: [...new Set(assessments.map(({ subjectId }) => subjectId))]
      .flatMap((id) => subjectMap.get(id) ?? [])
      .sort((a, b) => a.sortOrder - b.sortOrder),
    events: buildTimelineEvents({
      notes,
      attendance,
      questions,
      examResults,
      exams,
      meetings,
      subjectMap,
      scale: gradingScaleFor(classroom, teacher),
      expectationDetailsByResultId: new Map(
        examWithResults.map(({ result, expectationDetails }) => [result.id, expectationDetails]),
      ),
    }),
  };
}

interface ExamPair {
  exam: Exam;
  result: ExamResult;
}

/** Each exam once, with the first result. Those of another classroom, or deleted, are left out. */
function pairExams(exams: readonly Exam[], results: readonly ExamResult[]): ExamPair[] {
  const examById = new Map(exams.map((exam) => [exam.id, exam]));
  const pairs = new Map<string, ExamPair>();
  for (const result of results) {
    const exam = examById.get(result.examId);
    if (exam && !pairs.has(exam.id)) pairs.set(exam.id, { exam, result });
  }
  return [...pairs.values()].sort((a, b) => byNewestDate(a.exam, b.exam));
}

function withDetails(pairs: readonly ExamPair[], classroom: Classroom | null): Promise<ExamWithResult[]> {
  const lessonsBySubject = new Map<string, Promise<Map<string, LessonContent>>>();

  function lessonsOf(grade: number, subjectId: string) {
    const known = lessonsBySubject.get(subjectId);
    if (known) return known;
    const lessons = repositories.lessonContent
      .getByGradeSubject(grade, subjectId)
      .then((rows) => new Map(rows.map((lesson) => [lesson.id, lesson])));
    lessonsBySubject.set(subjectId, lessons);
    return lessons;
  }

  return Promise.all(
    pairs.map(async ({ exam, result }) => {
      const levels = result.expectationLevels ?? {};
      if (!classroom || Object.keys(levels).length === 0) return { exam, result, expectationDetails: [] };
      const lessons = await lessonsOf(classroom.grade, exam.subjectId);
      return { exam, result, expectationDetails: buildExpectationDetails(levels, lessons, exam.objectives) };
    }),
  );
}
