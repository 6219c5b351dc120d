import { Check, Copy, Eye, EyeOff, FileQuestionMark } from "lucide-react";
import { useState } from "react";
import { EXAM_TYPE_LABEL } from "@/content/model/plan-labels";
import { copyToClipboard } from "@/platform/clipboard";
import { Button } from "@/shell/controls/button";
import { EmptyState } from "@/shell/controls/empty-state";
import { useMoment } from "@/shell/use-moment";
import type { ExamSampleQuestion } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import { allQuestionsText, type ExamQuestionGroup, questionText } from "./question-text";

const COPIED_MS = 1500;

/** Sample questions by topic, with their answers on demand, to be read aloud or copied. */
export function ExamQuestionsList({ groups }: { groups: readonly ExamQuestionGroup[] }) {
  const [hasAnswers, setHasAnswers] = useState(false);
  /** The mark of what was copied last. */
  const [copied, setCopied] = useMoment<string>(COPIED_MS);
  async function copy(mark: string, text: string) {
    if (await copyToClipboard(text)) setCopied(mark);
  }
  if (groups.length === 0) {
    return <EmptyState compact icon={FileQuestionMark} title="سوال نمونه‌ای برای این فصل ثبت نشده" />;
  }
  return (
    <div className="grid gap-3">
      <div className="flex flex-wrap gap-2">
        <Button variant="quiet" size="sm" onClick={() => copy("all", allQuestionsText(groups, hasAnswers))}>
          {copied === "all" ? <Check aria-hidden /> : <Copy aria-hidden />}
          {hasAnswers ? "کپی همه با پاسخ" : "کپی همه‌ی سوالات"}
        </Button>
        <Button variant="secondary" size="sm" onClick={() => setHasAnswers(!hasAnswers)}>
          {hasAnswers ? <EyeOff aria-hidden /> : <Eye aria-hidden />}
          {hasAnswers ? "پنهان کردن پاسخ‌ها" : "نمایش پاسخ‌ها"}
        </Button>
      </div>
      {groups.map(({ lessonContentId, topic, questions }) => (
        <section key={lessonContentId} className="card">
          <h3 className="wrap-anywhere px-4 pt-3 font-bold">{topic || "(بدون عنوان)"}</h3>
          <ol className="rows">
            {questions.map((question, place) => {
              const mark = `${lessonContentId}-${place}`;
              return (
                <Question
                  key={mark}
                  question={question}
                  place={place}
                  hasAnswer={hasAnswers}
                  isCopied={copied === mark}
                  onCopy={() => copy(mark, questionText(question, hasAnswers))}
                />
              );
            })}
          </ol>
        </section>
      ))}
    </div>
  );
}

interface QuestionProps {
  question: ExamSampleQuestion;
  place: number;
  hasAnswer: boolean;
  isCopied: boolean;
  onCopy: () => void;
}

function Question({ question, place, hasAnswer, isCopied, onCopy }: QuestionProps) {
  const { type, answer, answerNote } = question;
  const options = question.options ?? [];
  return (
    <li className="flex items-start gap-1 py-3 ps-4 pe-2">
      <div className="grid min-w-0 flex-1 justify-items-start gap-1.5">
        <p className="wrap-anywhere whitespace-pre-line">
          {toPersianDigits(place + 1)}. {question.question}
        </p>
        <span className="badge">{EXAM_TYPE_LABEL[type]}</span>
        {options.length > 0 && (
          <p className="wrap-anywhere whitespace-pre-line ps-3 text-sm">
            {options.map((option, number) => `${toPersianDigits(number + 1)}) ${option}`).join("\n")}
          </p>
        )}
        {hasAnswer && (answer || answerNote) && (
          <div className="wrap-anywhere grid w-full gap-1 whitespace-pre-line rounded-sm bg-success-tint px-3 py-2 text-sm text-success-foreground">
            {answer && <p className="font-semibold">{answer}</p>}
            {answer && type === "descriptive" && (
              <p>این یک پاسخ نمونه است؛ پاسخ‌های دیگری هم می‌توانند درست باشند.</p>
            )}
            {answerNote && <p>{answerNote}</p>}
          </div>
        )}
      </div>
      <Button variant="ghost" size="icon" aria-label="کپی سوال" onClick={onCopy}>
        {isCopied ? <Check aria-hidden className="text-success-foreground" /> : <Copy aria-hidden />}
      </Button>
    </li>
  );
}
