import type { LessonPlanDraft } from "@/content/model/lesson-plan-draft";
import { EXAM_QUESTION_TYPES, EXAM_TYPE_LABEL } from "@/content/model/plan-labels";
import { validateDraft } from "@/content/model/validate-draft";
import { cn } from "@/shell/controls/cn";
import type { ExamQuestionType, ExamSampleQuestion } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import { AnswerEditor } from "./answer-editor";
import { changeAt, moveAt, removeAt } from "./list-changes";
import { AddButton, ChoiceSelect, ItemActions, TextBlock, TextLine } from "./plan-fields";

interface SampleQuestionsEditorProps {
  draft: LessonPlanDraft;
  onChange: (questions: ExamSampleQuestion[]) => void;
}

export function SampleQuestionsEditor({ draft, onChange }: SampleQuestionsEditorProps) {
  const questions = draft.examSampleQuestions;
  return (
    <>
      <QuestionsStatus draft={draft} />
      {questions.length > 0 && (
        <ol className="grid gap-5 divide-y divide-line">
          {questions.map((question, place) => (
            <QuestionEditor
              // biome-ignore lint/suspicious/noArrayIndexKey: the questions change while they are typed.
              key={place}
              question={question}
              place={place}
              count={questions.length}
              onChange={(changed) =>
                onChange(questions.map((other, index) => (index === place ? changed : other)))
              }
              onPatch={(fields) => onChange(changeAt(questions, place, fields))}
              onMove={(step) => onChange(moveAt(questions, place, step))}
              onRemove={() => onChange(removeAt(questions, place))}
            />
          ))}
        </ol>
      )}
      <AddButton onClick={() => onChange([...questions, blankQuestion("short_answer")])}>
        افزودن سؤال
      </AddButton>
    </>
  );
}

function QuestionsStatus({ draft }: { draft: LessonPlanDraft }) {
  const { errors, warnings } = validateDraft(draft);
  const faults = [...errors, ...warnings].filter(({ field }) => field === "examSampleQuestions");
  const questions = draft.examSampleQuestions;
  const types = new Set(questions.filter(({ question }) => question.trim() !== "").map(({ type }) => type));
  return (
    <p
      role="status"
      className={cn(
        "font-semibold text-sm",
        faults.length ? "text-warning-foreground" : "text-success-foreground",
      )}
    >
      {faults.length
        ? faults.map(({ message }) => message).join(" · ")
        : `✓ ${toPersianDigits(questions.length)} سؤال، ${toPersianDigits(types.size)} نوع مختلف`}
    </p>
  );
}

interface QuestionEditorProps {
  question: ExamSampleQuestion;
  place: number;
  count: number;
  onChange: (question: ExamSampleQuestion) => void;
  onPatch: (fields: Partial<ExamSampleQuestion>) => void;
  onMove: (step: -1 | 1) => void;
  onRemove: () => void;
}

function QuestionEditor(props: QuestionEditorProps) {
  const { question, place, count, onChange, onPatch, onMove, onRemove } = props;
  const number = place + 1;
  return (
    <li className="grid gap-3 pb-5">
      <div className="flex items-center">
        <h3 className="font-semibold">سؤال {toPersianDigits(number)}</h3>
        <ItemActions
          up="جابه‌جایی سؤال به بالا"
          down="جابه‌جایی سؤال به پایین"
          remove={`حذف سؤال ${number}`}
          place={place}
          count={count}
          onMove={onMove}
          onRemove={onRemove}
        />
      </div>
      <ChoiceSelect
        aria-label={`نوع سؤال ${number}`}
        choices={EXAM_QUESTION_TYPES}
        labels={EXAM_TYPE_LABEL}
        value={question.type}
        onChange={(type) => onChange({ ...blankQuestion(type), question: question.question })}
      />
      <TextBlock
        rows={2}
        aria-label={`متن سؤال ${number}`}
        placeholder="متن سؤال"
        value={question.question}
        onChange={(text) => onPatch({ question: text })}
      />
      <AnswerEditor question={question} onChange={onPatch} />
      <TextLine
        aria-label="یادداشت پاسخ"
        placeholder="یادداشت پاسخ (اختیاری) — چرا این پاسخ، یا کج‌فهمیِ رایج"
        value={question.answerNote ?? ""}
        onChange={(answerNote) => onPatch({ answerNote })}
      />
    </li>
  );
}

function blankQuestion(type: ExamQuestionType): ExamSampleQuestion {
  const question = { type, question: "", answer: "" };
  return type === "multiple_choice" ? { ...question, options: ["", "", "", ""] } : question;
}
