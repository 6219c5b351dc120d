import type {
  Attendance,
  Classroom,
  ClassroomQuestion,
  Exam,
  ExamResult,
  GradingScale,
  LessonRecord,
  Student,
  Subject,
  WeeklySchedule,
} from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { classroomSchoolLinkOf } from "@/store/rules/school-link";
import { gradingScaleFor } from "@/store/rules/scores";
import { sortStudentsByName } from "@/store/rules/student-names";
import { isSubjectOfClassroom } from "@/store/rules/subject-filters";

/** All records of a classroom that its report cards are made of. */
export interface ReportCardSource {
  classroom: Classroom;
  /** Active or not. */
  students: Student[];
  /** Every subject of the grade. */
  subjects: Subject[];
  questions: ClassroomQuestion[];
  exams: Exam[];
  examResults: ExamResult[];
  attendance: Attendance[];
  lessonRecords: LessonRecord[];
  schedules: WeeklySchedule[];
}

export interface ReportCardData {
  source: ReportCardSource;
  scale: GradingScale;
  teacherName?: string;
  schoolName?: string;
}

export async function loadReportCardData(classroom: Classroom): Promise<ReportCardData> {
  const { id, grade } = classroom;
  const [subjects, students, questions, exams, attendance, lessonRecords, schedules, teacher] =
    await Promise.all([
      repositories.subject.getByGrade(grade),
      repositories.student.getByClassroomId(id),
      repositories.classroomQuestion.getByClassroomId(id),
      repositories.exam.getByClassroom(id),
      repositories.attendance.getByClassroom(id),
      repositories.lessonRecord.getByClassroom(id),
      repositories.weeklySchedule.getByClassroomId(id),
      repositories.teacher.getCurrent(),
    ]);
  const examResults = await repositories.examResult.getByExams(exams.map((exam) => exam.id));
  return {
    source: {
      classroom,
      students,
      subjects,
      questions,
      exams,
      examResults,
      attendance,
      lessonRecords,
      schedules,
    },
    scale: gradingScaleFor(classroom, teacher),
    teacherName: teacher?.fullName?.trim() || undefined,
    schoolName: classroomSchoolLinkOf(classroom)?.schoolName?.trim() || undefined,
  };
}

/** Those whom report cards are about, by name. */
export function activeStudentsOf({ students }: ReportCardSource): Student[] {
  return sortStudentsByName(students.filter((student) => student.isActive));
}

export function cardSubjectsOf({ subjects, classroom }: ReportCardSource): Subject[] {
  return subjects.filter((subject) => isSubjectOfClassroom(subject, classroom));
}
