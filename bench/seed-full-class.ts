import { emptyMedia } from "@/content/model/media-refs";
import { db } from "@/store/core/db";
import type {
  Classroom,
  ClassroomQuestion,
  Exam,
  ExamResult,
  Homework,
  LessonContent,
  LessonRecord,
  PerformanceLevel,
  StudentNote,
} from "@/store/core/records";
import { base, dayOf, range } from "./row-parts";

const SUBJECTS = 8;
const TOPICS = 300;
const LESSONS = 750;
const LESSONS_ELSEWHERE = 150;
const HOMEWORK = 500;
const QUESTIONS = 1200;
const EXAMS = 30;
const NOTES = 600;
const SCHOOL_DAYS = 174;
const LEVELS: readonly PerformanceLevel[] = ["veryGood", "good", "acceptable", "needsEffort"];

/** The third subject has them in its first chapter. */
export const CHAPTER_PICTURES = range(12).map((number) => ({
  assetId: `picture-${number + 1}`,
  caption: `تصویر ${number + 1}`,
}));

export interface FullClass {
  classroom: string;
  students: string[];
  subject: string;
}

/** The plans of a whole grade, each as long as a written one. */
export async function seedPlans(grade: number): Promise<LessonContent[]> {
  const plans = range(TOPICS).map((number) => planOf(grade, number));
  await db.lessonContent.bulkAdd(plans);
  return plans;
}

/** What a secondary class leaves behind, without plans. */
export async function seedTaughtLessons(classroomId: string, year: number): Promise<void> {
  await db.lessonRecords.bulkAdd(
    range(LESSONS_ELSEWHERE).map((number) =>
      lessonOf(classroomId, year, number, `subj_g7_${(number % 3) + 1}`, []),
    ),
  );
}

/** One year of a primary class: its lessons, homework, questions, exams and notes. Students and attendance stand already. */
export async function seedFullClass({ id, grade }: Classroom, year: number): Promise<FullClass> {
  const plans = await seedPlans(grade);
  const students = await db.students.where("classroomId").equals(id).primaryKeys();
  const student = (number: number) => students[number % students.length] ?? "";
  // A third of the plans is still to be taught.
  const taught = (number: number) => plans[Math.floor((number * TOPICS * 2) / 3 / LESSONS)];
  const day = (number: number, of: number) => dayOf(year, Math.floor((number * SCHOOL_DAYS) / of));
  const subjectOf = (number: number) => `subj_g${grade}_${(number % SUBJECTS) + 1}`;

  await db.lessonRecords.bulkAdd(
    range(LESSONS).map((number) => {
      const plan = taught(number);
      return lessonOf(id, year, number, plan?.subjectId ?? subjectOf(number), plan ? [plan.id] : []);
    }),
  );
  await db.homework.bulkAdd(
    range(HOMEWORK).map(
      (number): Homework => ({
        ...base(`${id}-h${number}`),
        classroomId: id,
        subjectId: subjectOf(number),
        title: `تمرین ${number}`,
        description: "صفحه‌ی بعد را بخوان و سه جمله درباره‌ی آن بنویس.",
        dateAssigned: day(number, HOMEWORK),
        dueDate: day(number + 3, HOMEWORK + 3),
        generatedByAI: false,
        difficultyLevel: "general",
        assignedStudentIds: number % 10 === 0 ? [student(number), student(number + 1)] : [],
      }),
    ),
  );
  await db.classroomQuestions.bulkAdd(
    range(QUESTIONS).map(
      (number): ClassroomQuestion => ({
        ...base(`${id}-q${number}`),
        classroomId: id,
        studentId: student(number),
        subjectId: subjectOf(Math.floor(number / students.length)),
        date: day(number, QUESTIONS),
        performanceLevel: levelOf(number),
      }),
    ),
  );
  const exams = range(EXAMS).map(
    (number): Exam => ({
      ...base(`${id}-e${number}`),
      classroomId: id,
      subjectId: subjectOf(number),
      date: day(number, EXAMS),
      title: `آزمون ${number}`,
      lessonContentIds: plans.slice(number, number + 3).map((plan) => plan.id),
    }),
  );
  await db.exams.bulkAdd(exams);
  await db.examResults.bulkAdd(
    exams.flatMap((exam, place) =>
      students.map(
        (studentId, number): ExamResult => ({
          ...base(`${exam.id}-r${number}`),
          examId: exam.id,
          studentId,
          level: levelOf(place + number),
        }),
      ),
    ),
  );
  await db.studentNotes.bulkAdd(
    range(NOTES).map(
      (number): StudentNote => ({
        ...base(`${id}-n${number}`),
        studentId: student(number),
        title: "",
        content: "در کار گروهی به دوستش کمک کرد و تا آخر کنار او ماند.",
        type: number % 3 === 0 ? "general" : number % 3 === 1 ? "positive" : "negative",
        date: `${day(number, NOTES)}T06:30:00.000Z`,
      }),
    ),
  );
  return { classroom: id, students, subject: subjectOf(0) };
}

function lessonOf(
  classroomId: string,
  year: number,
  number: number,
  subjectId: string,
  lessonContentIds: string[],
): LessonRecord {
  return {
    ...base(`${classroomId}-t${number}`),
    classroomId,
    subjectId,
    date: dayOf(year, number % SCHOOL_DAYS),
    lessonContentIds,
    completed: true,
  };
}

const levelOf = (number: number) => LEVELS[(number * 7) % LEVELS.length] ?? "good";

function planOf(grade: number, number: number): LessonContent {
  const place = Math.floor(number / SUBJECTS);
  const sentence = "از دانش‌آموزان بخواه با وسایل روی میز سه نمونه بسازند و برای هم‌گروهی خود توضیح بدهند.";
  return {
    ...base(`g${grade}-topic-${number}`),
    grade,
    subjectId: `subj_g${grade}_${(number % SUBJECTS) + 1}`,
    planOrder: place,
    isPlanAvailable: true,
    topic: `موضوع ${place + 1}`,
    section: Math.min(8, Math.floor((place * 8) / (TOPICS / SUBJECTS)) + 1),
    source: "package",
    pageStart: place * 3 + 1,
    pageEnd: place * 3 + 3,
    chapterNumber: Math.floor(place / 4) + 1,
    difficulty: "medium",
    estimatedTime: 45,
    isChapterEnd: place % 4 === 3,
    isCalendarBound: false,
    calendarNote: "",
    sessionObjectives: range(4).map((objective) => `هدف ${objective + 1}: ${sentence}`),
    prerequisite: sentence,
    teacherMaterials: ["کارت‌های رنگی", "تخته"],
    studentMaterials: ["دفتر", "مداد رنگی"],
    teachingMethod: "کار گروهی",
    teachingSteps: range(5).map((step) => ({
      duration: 9,
      title: `گام ${step + 1}`,
      description: `${sentence} `.repeat(3).trim(),
      notes: [{ type: "misconception", text: sentence }],
      media: [],
    })),
    teacherNotes: [{ type: "background", text: sentence }],
    homeworkSuggestions: [
      { level: "general", text: sentence },
      { level: "challenging", text: sentence },
    ],
    examSampleQuestions: range(4).map((question) => ({
      type: "short_answer",
      question: `پرسش ${question + 1}: ${sentence}`,
      answer: sentence,
    })),
    media: { ...emptyMedia(), examFile: number === 2 ? CHAPTER_PICTURES : [] },
  };
}
