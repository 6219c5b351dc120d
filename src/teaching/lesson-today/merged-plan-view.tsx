import { Lightbulb } from "lucide-react";
import type { ReactNode } from "react";
import type { MergedPlan } from "@/store/core/records";
import { toPersianDigits, toPersianText } from "@/store/rules/digits";

/** The plan of a catch-up session. */
export function MergedPlanView({ plan }: { plan: MergedPlan }) {
  const { estimatedTime, specificObjectives, teachingSteps, teacherActivity, studentActivity, summary } =
    plan;
  return (
    <div className="grid gap-4">
      <p className="text-muted-foreground text-sm">مدت تخمینی: {toPersianDigits(estimatedTime)} دقیقه</p>
      <Part title="اهداف ادغام‌شده">
        <Bullets texts={specificObjectives} />
      </Part>
      {teachingSteps?.length ? (
        <Part title="گام‌های تدریس">
          <ol className="grid gap-4">
            {teachingSteps.map(({ title, duration, description, notes = [] }, place) => (
              <li key={`${title} ${description}`} className="grid gap-1">
                <h5 className="flex flex-wrap items-baseline gap-x-2 font-semibold">
                  {toPersianDigits(place + 1)}. {title}
                  <span className="font-normal text-muted-foreground text-sm">
                    {toPersianDigits(duration)} دقیقه
                  </span>
                </h5>
                <p>{toPersianText(description)}</p>
                {notes.map(({ text }) => (
                  <p key={text} className="flex gap-2 text-muted-foreground text-sm">
                    <Lightbulb aria-hidden className="mt-1 size-4 flex-none text-(--cat-sun-vivid)" />
                    {toPersianText(text)}
                  </p>
                ))}
              </li>
            ))}
          </ol>
        </Part>
      ) : (
        <>
          <Part title="فعالیت معلم">
            <Bullets texts={teacherActivity} />
          </Part>
          <Part title="فعالیت دانش‌آموز">
            <Bullets texts={studentActivity} />
          </Part>
        </>
      )}
      <Part title="جمع‌بندی جلسه">
        <p>{toPersianText(summary)}</p>
      </Part>
    </div>
  );
}

function Part({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="grid gap-1.5">
      <h4 className="font-bold">{title}</h4>
      {children}
    </section>
  );
}

function Bullets({ texts = [] }: { texts?: readonly string[] }) {
  return (
    <ul className="grid list-disc gap-1 ps-5 marker:text-(--cat-sun-vivid)">
      {texts.map((text) => (
        <li key={text}>{toPersianText(text)}</li>
      ))}
    </ul>
  );
}
