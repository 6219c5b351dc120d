import { useState } from "react";
import { Button } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import type { IdentityAnswers, IdentityQuestion } from "../../link/store-merged-classroom";
import { IdentityChoice, isAnswered } from "../identity-choice";

interface IdentityQuestionsStepProps {
  questions: readonly IdentityQuestion[];
  busy: boolean;
  error: string | undefined;
  onDone: (answers: IdentityAnswers) => void;
}

export function IdentityQuestionsStep({ questions, busy, error, onDone }: IdentityQuestionsStepProps) {
  const [answers, setAnswers] = useState<IdentityAnswers>(new Map());
  return (
    <div className="grid gap-4">
      <p>مدرسه پذیرش را ثبت کرد. چند مورد با فهرست تو یکی نیست؛ کدام درست است؟</p>
      {questions.map((question) => (
        <div key={question.orgStudentId} className="grid gap-3 rounded-md border border-line p-3.5">
          <IdentityChoice question={question} answers={answers} onAnswer={setAnswers} disabled={busy} />
        </div>
      ))}
      {error && <ActionError>{error}</ActionError>}
      <Button
        className="w-full"
        busy={busy}
        disabled={!isAnswered(questions, answers)}
        onClick={() => onDone(answers)}
      >
        ثبت
      </Button>
    </div>
  );
}
