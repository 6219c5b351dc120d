import { ChevronDown } from "lucide-react";
import { type ReactNode, useId, useState } from "react";
import { Button } from "@/shell/controls/button";
import type { Student } from "@/store/core/records";
import { gregorianToShamsiDisplay } from "@/store/rules/dates";
import { toPersianDigits } from "@/store/rules/digits";
import { describeFamilyStatus, joinSpecialNeeds } from "@/store/rules/identity-options";
import { schoolFileOf } from "@/store/rules/school-link";
import { fullNameOf } from "@/store/rules/student-names";
import { SchoolFileLines } from "./school-file-lines";

interface StudentIdentityHeaderProps {
  student: Student;
  avatar: ReactNode;
}

/** Who the student is, with whatever else is known folded away: parents may look over the teacher's shoulder. */
export function StudentIdentityHeader({ student, avatar }: StudentIdentityHeaderProps) {
  const [isOpen, setOpen] = useState(false);
  const details = useId();
  const { parentPhone, nationalCode, birthdate, familyStatus, specialNeeds } = student;
  const schoolFile = schoolFileOf(student);
  const hasDetails = Boolean(familyStatus || specialNeeds?.length || birthdate || schoolFile);

  return (
    <section className="grid gap-3">
      {/* Beside a long name the button has no room and goes below. */}
      <div className="flex flex-wrap items-center gap-x-3.5 gap-y-2 px-1">
        <div className="flex min-w-0 grow items-center gap-3.5">
          {avatar}
          <div className="min-w-0">
            <h2 className="wrap-anywhere font-extrabold text-2xl">{fullNameOf(student)}</h2>
            {parentPhone && (
              <p className="text-muted-foreground text-sm">
                شماره: <bdi dir="ltr">{toPersianDigits(parentPhone)}</bdi>
              </p>
            )}
          </div>
        </div>
        {hasDetails && (
          <Button
            variant="secondary"
            size="xs"
            aria-expanded={isOpen}
            aria-controls={details}
            onClick={() => setOpen(!isOpen)}
          >
            {isOpen ? "نمایش کمتر" : "نمایش بیشتر"}
            <ChevronDown aria-hidden className="fold-chevron" />
          </Button>
        )}
      </div>
      <div id={details} hidden={!isOpen || !hasDetails} className="card p-4">
        {isOpen && (
          <div className="grid gap-1.5 text-sm">
            {nationalCode && (
              <p>
                کد ملی: <bdi dir="ltr">{toPersianDigits(nationalCode)}</bdi>
              </p>
            )}
            {birthdate && <p>تاریخ تولد: {gregorianToShamsiDisplay(birthdate)}</p>}
            {familyStatus && (
              <div>
                <p>وضعیت خانوادگی: {describeFamilyStatus(familyStatus)}</p>
                {familyStatus.notes && (
                  <p className="whitespace-pre-line text-muted-foreground">{familyStatus.notes}</p>
                )}
              </div>
            )}
            {specialNeeds && specialNeeds.length > 0 && <p>ویژگی‌های خاص: {joinSpecialNeeds(specialNeeds)}</p>}
            {schoolFile && <SchoolFileLines file={schoolFile} />}
          </div>
        )}
      </div>
    </section>
  );
}
