import type { ReactNode } from "react";
import { Input } from "@/shell/controls/input";
import { SelectNative } from "@/shell/controls/select-native";
import type { ExamQuestionType, ExamSampleQuestion } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import { Hint, PartHeading, TextBlock } from "./plan-fields";

interface AnswerEditorProps {
  question: ExamSampleQuestion;
  onChange: (fields: Partial<ExamSampleQuestion>) => void;
}

export function AnswerEditor({ question, onChange }: AnswerEditorProps) {
  if (question.type === "multiple_choice") return <ChoiceEditor question={question} onChange={onChange} />;
  if (question.type === "true_false") {
    return (
      <Part label="پاسخ">
        <AnswerSelect
          label="پاسخ درست یا نادرست"
          answer={question.answer}
          choices={["درست", "نادرست"]}
          onChange={onChange}
        />
      </Part>
    );
  }
  // A later version of the application may know further types.
  const { placeholder, hint } = WRITTEN_ANSWERS[question.type] ?? WRITTEN_ANSWERS.short_answer;
  return (
    <Part label="پاسخ">
      <TextBlock
        rows={question.type === "descriptive" ? 3 : 2}
        aria-label="پاسخ"
        placeholder={placeholder}
        value={question.answer}
        onChange={(answer) => onChange({ answer })}
      />
      {hint && <Hint>{hint}</Hint>}
    </Part>
  );
}

type WrittenType = Exclude<ExamQuestionType, "multiple_choice" | "true_false">;

const WRITTEN_ANSWERS: Record<WrittenType, { placeholder: string; hint?: string }> = {
  short_answer: { placeholder: "پاسخ کوتاه و قطعی" },
  fill_blank: {
    placeholder: "واژه‌ی درستِ جای خالی",
    hint: "در متن سؤال، جای خالی را با ـــــ نشان بده.",
  },
  matching: {
    placeholder: "جفت‌های درست را در یک خط بنویس",
    hint: "روی گوشی، جفت‌ها را در متن سؤال بنویس، نه در دو ستون.",
  },
  descriptive: {
    placeholder: "با «نمونه:» شروع کن — این یک پاسخ نمونه است، نه تنها پاسخ درست",
    hint: "پاسخ قطعی ننویس؛ وگرنه پاسخ درستِ دانش‌آموز را غلط می‌گیری.",
  },
};

function ChoiceEditor({ question, onChange }: AnswerEditorProps) {
  const options = question.options?.length === 4 ? question.options : ["", "", "", ""];
  const filled = options.map((option) => option.trim()).filter((option) => option !== "");
  return (
    <>
      <Part label="چهار گزینه">
        {options.map((option, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the options change while they are typed.
          <div key={place} className="flex items-center gap-2">
            <span className="grid size-7 flex-none place-items-center rounded-full bg-muted font-semibold text-sm">
              {toPersianDigits(place + 1)}
            </span>
            <Input
              autoComplete="off"
              aria-label={`گزینه‌ی ${place + 1}`}
              placeholder={`گزینه‌ی ${toPersianDigits(place + 1)}`}
              value={option}
              onChange={(event) =>
                onChange({
                  options: options.map((other, index) => (index === place ? event.target.value : other)),
                })
              }
            />
          </div>
        ))}
      </Part>
      <Part label="پاسخ درست">
        {filled.length === 0 ? (
          <p className="text-sm">اول گزینه‌ها را بنویس.</p>
        ) : (
          <AnswerSelect label="پاسخ درست" answer={question.answer} choices={filled} onChange={onChange} />
        )}
        <Hint>پاسخ از میان همین گزینه‌ها انتخاب می‌شود تا تطابق متنی هرگز نشکند.</Hint>
      </Part>
    </>
  );
}

interface AnswerSelectProps extends Pick<AnswerEditorProps, "onChange"> {
  label: string;
  answer: string;
  choices: readonly string[];
}

function AnswerSelect({ label, answer, choices, onChange }: AnswerSelectProps) {
  return (
    <SelectNative
      aria-label={label}
      value={choices.includes(answer.trim()) ? answer.trim() : ""}
      onChange={(event) => onChange({ answer: event.target.value })}
    >
      <option value="">— انتخاب کن —</option>
      {[...new Set(choices)].map((choice) => (
        <option key={choice} value={choice}>
          {choice}
        </option>
      ))}
    </SelectNative>
  );
}

function Part({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="grid gap-1.5">
      <PartHeading label={label} />
      {children}
    </div>
  );
}
