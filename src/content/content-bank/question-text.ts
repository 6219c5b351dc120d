import type { ExamSampleQuestion, LessonContent } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";

/** The sample questions of one topic. */
export interface ExamQuestionGroup {
  lessonContentId: string;
  topic: string;
  questions: readonly ExamSampleQuestion[];
}

/** None for a topic without questions. A new topic has blank ones until its plan is saved, a reverted one may have no list. */
export function questionGroupsOf({
  id,
  topic,
  examSampleQuestions,
}: Pick<LessonContent, "id" | "topic" | "examSampleQuestions">): ExamQuestionGroup[] {
  const questions = (examSampleQuestions ?? []).filter(({ question }) => question?.trim());
  return questions.length > 0 ? [{ lessonContentId: id, topic, questions }] : [];
}

/** One question as plain text, to be pasted into an exam sheet or a message. */
export function questionText(question: ExamSampleQuestion, withAnswer: boolean): string {
  return [
    question.question,
    ...(question.options ?? []).map((option, place) => `   ${toPersianDigits(place + 1)}) ${option}`),
    ...(withAnswer ? [`   پاسخ: ${question.answer ?? ""}`] : []),
  ].join("\n");
}

/** All questions, numbered anew in each topic. */
export function allQuestionsText(groups: readonly ExamQuestionGroup[], withAnswers: boolean): string {
  return groups
    .map(({ topic, questions }) =>
      [
        topic,
        ...questions.map(
          (question, place) => `${toPersianDigits(place + 1)}. ${questionText(question, withAnswers)}`,
        ),
      ].join("\n"),
    )
    .join("\n\n");
}
