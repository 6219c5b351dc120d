import { useId } from "react";
import { cn } from "@/shell/controls/cn";
import { toPersianDigits } from "@/store/rules/digits";
import { fullNameOf } from "@/store/rules/student-names";
import type { IdentityAnswers, IdentityField, IdentityQuestion } from "../link/store-merged-classroom";

type Side = "school" | "mine";

interface IdentityChoiceProps {
  question: IdentityQuestion;
  answers: IdentityAnswers;
  onAnswer: (answers: IdentityAnswers) => void;
  disabled: boolean;
}

const FIELDS = { name: "نام", nationalCode: "کد ملی" };
const SIDES: readonly { side: Side; label: string }[] = [
  { side: "school", label: "فهرست مدرسه" },
  { side: "mine", label: "ثبت خودم" },
];

/** On which side a student's name or national code is right. */
export function IdentityChoice({ question, answers, onAnswer, disabled }: IdentityChoiceProps) {
  const { orgStudentId, fields } = question;
  const id = useId();
  const given = answers.get(orgStudentId);
  return (
    <>
      {!fields.includes("name") && <p className="font-semibold">{fullNameOf(question.mine)}</p>}
      {fields.map((field) => (
        <div key={field} role="radiogroup" aria-label={FIELDS[field]} className="grid gap-1.5">
          <span className="font-semibold text-sm">{FIELDS[field]}</span>
          <div className="grid grid-cols-2 gap-2">
            {SIDES.map(({ side, label }) => (
              <label
                key={side}
                data-chosen={given?.[field] === side}
                className={cn(
                  "option wrap-anywhere relative grid min-h-14 content-center px-3 py-2 text-start",
                  !disabled && "press",
                )}
              >
                <input
                  type="radio"
                  name={`${id} ${field}`}
                  checked={given?.[field] === side}
                  disabled={disabled}
                  onChange={() => onAnswer(new Map(answers).set(orgStudentId, { ...given, [field]: side }))}
                  className="cover-radio"
                />
                <span className="text-muted-foreground text-xs">{label}</span>
                <span className="font-semibold">{identityText(question[side], field)}</span>
              </label>
            ))}
          </div>
        </div>
      ))}
    </>
  );
}

export function isAnswered(questions: readonly IdentityQuestion[], answers: IdentityAnswers): boolean {
  return questions.every(({ orgStudentId, fields }) =>
    fields.every((field) => answers.get(orgStudentId)?.[field]),
  );
}

function identityText(identity: IdentityQuestion[Side], field: IdentityField): string {
  return field === "name" ? fullNameOf(identity).trim() : toPersianDigits(identity.nationalCode);
}
