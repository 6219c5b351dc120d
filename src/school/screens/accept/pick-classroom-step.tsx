import { useState } from "react";
import { useActiveClassroom } from "@/shell/classroom/use-active-classroom";
import { Button } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import type { Classroom } from "@/store/core/records";
import { yearStartOf } from "@/store/rules/academic-years";
import { toPersianDigits } from "@/store/rules/digits";
import { mergeCandidates } from "../../link/match-students";
import type { SchoolOffer } from "../../link/school-answers";
import { AcceptChoiceCard } from "./accept-choice-card";

interface PickClassroomStepProps {
  offer: SchoolOffer;
  busy: boolean;
  error: string | undefined;
  onBack: () => void;
  onPick: (classroom: Classroom) => void;
}

export function PickClassroomStep({ offer, busy, error, onBack, onPick }: PickClassroomStepProps) {
  const { classrooms } = useActiveClassroom();
  const [tapped, setTapped] = useState<string>();
  const candidates = candidatesFor(offer, classrooms);
  const selected = candidates.find(({ id }) => id === tapped) ?? candidates[0];
  return (
    <div className="wrap-anywhere grid gap-4">
      <p className="font-semibold">{`کدام کلاس تو همین «${offer.classroom.name}» است؟`}</p>
      {selected ? (
        <div role="radiogroup" aria-label="کلاس من" className="grid gap-2">
          {candidates.map((classroom) => (
            <AcceptChoiceCard
              key={classroom.id}
              name="accept-classroom"
              checked={classroom === selected}
              onSelect={() => setTapped(classroom.id)}
              title={classroom.name}
              body={`پایه‌ی ${toPersianDigits(classroom.grade)} · ${classroom.academicYear}${
                classroom.grade === offer.classroom.grade ? "" : " · ⚠️ پایه با فهرست مدرسه فرق دارد"
              }`}
            />
          ))}
        </div>
      ) : (
        <p>کلاسی برای جفت شدن نداری؛ «کلاس تازه بساز» را بزن.</p>
      )}
      {error && <ActionError>{error}</ActionError>}
      <div className="flex gap-2">
        <Button variant="secondary" className="flex-1" disabled={busy} onClick={onBack}>
          برگشت
        </Button>
        <Button
          className="flex-2"
          busy={busy}
          disabled={!selected}
          onClick={() => selected && onPick(selected)}
        >
          دیدن جفت‌ها
        </Button>
      </div>
    </div>
  );
}

/** Classrooms of earlier years can't join an offer. The likeliest stands first. */
function candidatesFor(
  { classroom: { grade, startYear } }: SchoolOffer,
  classrooms: readonly Classroom[],
): Classroom[] {
  const scoreOf = (classroom: Classroom) =>
    (classroom.grade === grade ? 2 : 0) +
    (startYear !== null && yearStartOf(classroom) === startYear ? 1 : 0);
  return mergeCandidates(classrooms)
    .filter((classroom) => startYear === null || (yearStartOf(classroom) ?? startYear) >= startYear)
    .sort((a, b) => scoreOf(b) - scoreOf(a));
}
