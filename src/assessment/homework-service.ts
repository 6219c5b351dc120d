import type { Homework, HomeworkKind } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { getTodayString } from "@/store/rules/dates";

export interface HomeworkFormInput {
  subjectId: string;
  title: string;
  description: string;
  dueDate?: string;
  difficultyLevel?: HomeworkKind;
}

export const homeworkService = {
  /** For the whole class, assigned today. */
  createHomework(classroomId: string, input: HomeworkFormInput, lessonContentId?: string): Promise<Homework> {
    return repositories.homework.create({
      ...input,
      classroomId,
      lessonContentId,
      dateAssigned: getTodayString(),
    });
  },
};
