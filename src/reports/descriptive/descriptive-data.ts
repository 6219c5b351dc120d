import { getActiveClassroom } from "@/shell/classroom/active-classroom";
import type {
  Classroom,
  ClassroomQuestion,
  Exam,
  ExamResult,
  PerformanceLevel,
  Student,
  StudentNote,
  Subject,
} from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { groupBy } from "@/store/rules/group-by";
import { scoreOf } from "@/store/rules/scores";
import { sortStudentsByName } from "@/store/rules/student-names";
import { isSubjectOfClassroom } from "@/store/rules/subject-filters";
import { meanLevel } from "../mean-level";
import { distributionOf, type LevelDistribution } from "../student-month/student-month-report";

const MAX_NOTES = 2;

export interface DescriptiveData {
  classroom: Classroom;
  /** Those of the timetable. */
  subjects: Subject[];
  students: StudentRecords[];
}

interface StudentRecords {
  student: Student;
  questions: ClassroomQuestion[];
  /** The oldest first. */
  exams: { exam: Exam; result: ExamResult }[];
  notes: StudentNote[];
}

/** Where one student stands in one subject. */
export interface DescriptiveStudentRow {
  student: Student;
  questionDistribution: LevelDistribution;
  /** The oldest first. */
  examResults: { title: string; level: PerformanceLevel }[];
  scores: number[];
  /** The titles of notes that speak of the subject. */
  relevantNotes: string[];
  /** The objectives that exams rated: `objective` is what the result has its level under. Earlier exams lack the text. */
  expectationRows: { key: string; objective: string; text?: string; level: PerformanceLevel }[];
  /** Undefined for whoever has neither a question nor an exam. */
  overallLevel: PerformanceLevel | undefined;
}

/** Undefined without an active classroom. */
export async function loadDescriptiveData(): Promise<DescriptiveData | undefined> {
  const classroom = await getActiveClassroom();
  if (!classroom) return undefined;
  const { id, grade } = classroom;
  const [subjects, lessons, students, questions, exams, notes] = await Promise.all([
    repositories.subject.getByGrade(grade),
    repositories.weeklySchedule.getByClassroomId(id),
    repositories.student.getByClassroomId(id),
    repositories.classroomQuestion.getByClassroomId(id),
    repositories.exam.getByClassroom(id),
    repositories.studentNote.getByClassroom(id),
  ]);
  const results = await repositories.examResult.getByExams(exams.map((exam) => exam.id));
  const taught = new Set(lessons.map(({ subjectId }) => subjectId));
  const byStudent = ({ studentId }: { studentId: string }) => studentId;
  const questionsOf = groupBy(questions, byStudent);
  const notesOf = groupBy(notes, byStudent);
  const resultsOf = groupBy(results, byStudent);
  // Not `toReversed`, which older browsers don't have.
  const oldestFirst = [...exams].reverse();
  return {
    classroom,
    subjects: subjects.filter(
      (subject) => taught.has(subject.id) && isSubjectOfClassroom(subject, classroom),
    ),
    students: sortStudentsByName(students.filter(({ isActive }) => isActive)).map((student) => ({
      student,
      questions: questionsOf.get(student.id) ?? [],
      exams: oldestFirst.flatMap((exam) => {
        const result = resultsOf.get(student.id)?.find(({ examId }) => examId === exam.id);
        return result ? [{ exam, result }] : [];
      }),
      notes: notesOf.get(student.id) ?? [],
    })),
  };
}

/** Without a subject, as in a class without a timetable, nobody has been assessed. */
export function descriptiveRowOf(
  records: StudentRecords,
  subject: Subject | undefined,
): DescriptiveStudentRow {
  const isOfSubject = ({ subjectId }: { subjectId: string }) => subjectId === subject?.id;
  const speaksOfSubject = (text: string | null) => subject !== undefined && text?.includes(subject.name);
  const questions = records.questions.filter(isOfSubject);
  const exams = records.exams.filter(({ exam }) => isOfSubject(exam));
  const examResults = exams.map(({ exam, result }) => ({ title: examTitle(exam), level: result.level }));
  return {
    student: records.student,
    questionDistribution: distributionOf(questions),
    examResults,
    scores: [...questions, ...exams.map(({ result }) => result)].flatMap((row) => scoreOf(row) ?? []),
    relevantNotes: records.notes
      .filter(({ title, content }) => speaksOfSubject(title) || speaksOfSubject(content))
      .slice(0, MAX_NOTES)
      .map(({ title }) => title ?? ""),
    expectationRows: exams.flatMap(({ exam, result }) =>
      Object.entries(result.expectationLevels ?? {}).map(([objective, level]) => ({
        key: `${exam.id}:${objective}`,
        objective,
        text: exam.objectives?.[objective]?.text,
        level,
      })),
    ),
    overallLevel: meanLevel([
      ...questions.map(({ performanceLevel }) => performanceLevel),
      ...examResults.map(({ level }) => level),
    ]),
  };
}

function examTitle({ title, chapterNumbers }: Exam): string {
  if (title?.trim()) return title;
  return chapterNumbers?.length ? `آزمون فصل ${chapterNumbers.join("و")}` : "آزمون";
}
