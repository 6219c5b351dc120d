import type { ExpectationDetail } from "@/assessment/expectation-details";
import { cn } from "@/shell/controls/cn";
import { findLevel } from "@/shell/controls/performance-levels";
import { chapterName } from "@/store/rules/chapter-name";
import { toPersianDigits } from "@/store/rules/digits";

interface AssessmentDetailsProps {
  /** What the teacher wrote about a question. */
  note?: string;
  examTitle?: string;
  expectations?: readonly ExpectationDetail[];
}

/** What an opened assessment has to tell besides its level. */
export function AssessmentDetails({ note, examTitle, expectations = [] }: AssessmentDetailsProps) {
  return (
    <div className="grid gap-2 text-sm">
      {note && <Detail label="توضیح معلم">{note}</Detail>}
      {examTitle && <Detail label="عنوان ارزشیابی">{examTitle}</Detail>}
      {expectations.length > 0 && (
        <div>
          <h4 className="text-muted-foreground text-xs">سطح به تفکیک انتظار</h4>
          <ol className="grid gap-1.5 pt-1">
            {expectations.map((expectation, index) => (
              <Expectation key={expectation.key} number={index + 1} expectation={expectation} />
            ))}
          </ol>
        </div>
      )}
    </div>
  );
}

function Detail({ label, children }: { label: string; children: string }) {
  return (
    <div>
      <h4 className="text-muted-foreground text-xs">{label}</h4>
      <p className="wrap-anywhere whitespace-pre-line">{children}</p>
    </div>
  );
}

function Expectation({ number, expectation }: { number: number; expectation: ExpectationDetail }) {
  const { text, topic, chapterNumber, level } = expectation;
  const option = findLevel(level);
  return (
    <li className="flex items-start justify-between gap-3">
      <div>
        <p>
          {toPersianDigits(number)}. {text}
        </p>
        <p className="text-muted-foreground text-xs">
          {chapterName(chapterNumber)} — {topic}
        </p>
      </div>
      <span className={cn("flex-none font-semibold", option?.textClass)}>{option?.shortLabel ?? level}</span>
    </li>
  );
}
