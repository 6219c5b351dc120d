import { db } from "@/store/core/db";
import type { Homework, HomeworkLevel } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { getTodayString } from "@/store/rules/dates";
import { LEVEL_ORDER } from "@/store/rules/homework-levels";
import { mergeChanges } from "@/store/rules/merge-changes";
import { compareText } from "@/store/rules/text-order";
import { UNKNOWN_SUBJECT } from "@/store/rules/unknown-subject";

/** What the forms hand over. */
export interface HomeworkInput {
  subjectId: string;
  title: string;
  description?: string;
  dueDate?: string;
  difficultyLevel?: HomeworkLevel;
}

type HomeworkFields = Omit<HomeworkInput, "subjectId">;

/** One of several homework offered together. */
export interface HomeworkBatchRow {
  selected: boolean;
  title: string;
  description?: string;
  level: HomeworkLevel;
  /** Empty means the whole class. */
  assignedStudentIds: string[];
  lessonContentId?: string;
}

/** A homework as the lists show it. */
export interface HomeworkWithSubject extends Homework {
  subjectName: string;
  subjectColor: string;
}

export const homeworkService = {
  /** For the whole class, assigned today. */
  createHomework(classroomId: string, input: HomeworkInput, lessonContentId?: string): Promise<Homework> {
    const { subjectId, title, description, dueDate, difficultyLevel } = input;
    return repositories.homework.create({
      classroomId,
      subjectId,
      title,
      description,
      dueDate,
      difficultyLevel,
      lessonContentId,
      dateAssigned: getTodayString(),
    });
  },

  /** Stores the selected rows, all or none, so that a second attempt doubles nothing. */
  createMultipleHomework(
    classroomId: string,
    subjectId: string,
    dueDate: string | undefined,
    rows: readonly HomeworkBatchRow[],
    generatedByAI = false,
  ): Promise<Homework[]> {
    const dateAssigned = getTodayString();
    return db.transaction("rw", db.homework, async () => {
      const stored: Homework[] = [];
      for (const { selected, level, ...row } of rows) {
        if (!selected) continue;
        const common = { classroomId, subjectId, dueDate, dateAssigned, generatedByAI };
        stored.push(await repositories.homework.create({ ...row, ...common, difficultyLevel: level }));
      }
      return stored;
    });
  },

  /** A field without a value is taken from the homework. Given what the form `opened` with, only what she has changed there is stored. */
  updateHomework(id: string, given: HomeworkFields, opened?: HomeworkFields): Promise<Homework> {
    return db.transaction("rw", db.homework, async () => {
      const stored = opened && (await repositories.homework.getById(id));
      const values = fieldsOf(given);
      return repositories.homework.update({
        id,
        ...(stored ? mergeChanges(values, fieldsOf(opened), fieldsOf(stored)) : values),
      });
    });
  },

  deleteHomework(id: string): Promise<void> {
    return repositories.homework.softDelete(id);
  },

  /** The latest first. */
  async getRecentHomework(classroomId: string): Promise<Homework[]> {
    const rows = await repositories.homework.getByClassroomId(classroomId);
    return rows.sort(
      (a, b) => compareText(b.dateAssigned, a.dateAssigned) || compareText(b.createdAt, a.createdAt),
    );
  },

  /** Those with a due date come first, the nearest before the others. */
  async getHomeworkWithSubjects(classroomId: string): Promise<HomeworkWithSubject[]> {
    const [recent, subjects] = await Promise.all([
      homeworkService.getRecentHomework(classroomId),
      repositories.subject.getAll(),
    ]);
    const subjectById = new Map(subjects.map((subject) => [subject.id, subject]));
    return recent
      .sort((a, b) => compareText(a.dueDate ?? LAST, b.dueDate ?? LAST))
      .map((homework) => withSubject(homework, subjectById.get(homework.subjectId)));
  },
};

/** Behind every date. */
const LAST = "~";

export function withSubject(
  homework: Homework,
  subject: { name: string; color: string } | undefined,
): HomeworkWithSubject {
  return {
    ...homework,
    // An old file may hold none.
    title: homework.title ?? "",
    // A newer version on another device may know more.
    difficultyLevel: LEVEL_ORDER.find((level) => level === homework.difficultyLevel),
    subjectName: subject?.name ?? UNKNOWN_SUBJECT.name,
    subjectColor: subject?.color ?? UNKNOWN_SUBJECT.color,
  };
}

function fieldsOf({ title, description, dueDate, difficultyLevel }: HomeworkFields): HomeworkFields {
  return { title, description, dueDate, difficultyLevel };
}
