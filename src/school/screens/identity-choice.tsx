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
  const given = answers.get(orgStudentId);
  return (
    <>
      {!fields.includes("name") && <p className="font-semibold">{fullNameOf(question.mine)}</p>}
      {fields.map((field) => (
        <div key={field} role="radiogroup" aria-label={FIELDS[field]} className="grid gap-1.5">
          <span className="font-semibold text-sm">{FIELDS[field]}</span>
          <div className="grid grid-cols-2 gap-2">
            {SIDES.map(({ side, label }) => (
              // biome-ignore lint/a11y/useSemanticElements: a native radio can't hold both lines
              <button
                key={side}
                type="button"
                role="radio"
                aria-checked={given?.[field] === side}
                disabled={disabled}
                onClick={() => onAnswer(new Map(answers).set(orgStudentId, { ...given, [field]: side }))}
                className="option press wrap-anywhere grid min-h-14 content-center px-3 py-2 text-start"
              >
                <span className="text-muted-foreground text-xs">{label}</span>
                <span className="font-semibold">{identityText(question[side], field)}</span>
              </button>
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
