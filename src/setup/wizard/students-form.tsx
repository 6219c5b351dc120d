import { UserPlus, X } from "lucide-react";
import { type KeyboardEvent, useRef, useState } from "react";
import { useOnboardingStore } from "@/shell/classroom/onboarding-store";
import { useOnboardingWay } from "@/shell/classroom/use-onboarding-way";
import { Button } from "@/shell/controls/button";
import { Notice } from "@/shell/controls/notice";
import { worksByKeys } from "@/shell/controls/panel-keys";
import { TextField } from "@/shell/controls/text-field";
import { toPersianDigits } from "@/store/rules/digits";
import { fullNameOf, normalizeStudentName } from "@/store/rules/student-names";

const EMPTY = { firstName: "", lastName: "" };

/** Names only; everything else about a student can wait. */
export function StudentsForm() {
  const { goOn } = useOnboardingWay();
  const firstNameField = useRef<HTMLInputElement>(null);
  const students = useOnboardingStore((store) => store.students);
  const setStudents = useOnboardingStore((store) => store.setStudents);
  const [typed, setTyped] = useState(EMPTY);
  const [isRepeatConfirmed, setRepeatConfirmed] = useState(false);
  const [isHintShown, setHintShown] = useState(false);

  const key = keyOf(typed);
  const isRepeat = isComplete(typed) && students.some((student) => keyOf(student) === key);

  function type(names: Partial<typeof EMPTY>) {
    setTyped({ ...typed, ...names });
    setRepeatConfirmed(false);
    setHintShown(false);
  }

  function take() {
    setStudents([...students, { firstName: typed.firstName.trim(), lastName: typed.lastName.trim() }]);
  }

  function add() {
    if (!isComplete(typed)) {
      setRepeatConfirmed(false);
      setHintShown(true);
    } else if (isRepeat && !isRepeatConfirmed) {
      setRepeatConfirmed(true);
    } else {
      take();
      type(EMPTY);
      firstNameField.current?.focus();
    }
  }

  function addOnEnter(event: KeyboardEvent) {
    if (event.key !== "Enter" || event.nativeEvent.isComposing) return;
    event.preventDefault();
    add();
  }

  /** The last name is easily left in its fields. */
  function finish() {
    if (isComplete(typed) && !isRepeat) take();
    goOn("/onboarding/review");
  }

  return (
    <div className="flex flex-1 flex-col gap-4">
      <h2 className="font-bold text-lg">لیست دانش‌آموزان</h2>
      <div className="grid grid-cols-2 gap-x-2 gap-y-3">
        <TextField
          ref={firstNameField}
          label="نام"
          value={typed.firstName}
          placeholder="مثال: زهرا"
          onChange={(event) => type({ firstName: event.target.value })}
          onKeyDown={addOnEnter}
        />
        <TextField
          label="نام خانوادگی"
          value={typed.lastName}
          placeholder="مثال: محمدی"
          onChange={(event) => type({ lastName: event.target.value })}
          onKeyDown={addOnEnter}
        />
        <Button variant="quiet" className="col-span-full" onClick={add}>
          <UserPlus />
          افزودن
        </Button>
      </div>
      <p role="status" className="text-muted-foreground text-sm empty:absolute">
        {isHintShown && "نام و نام خانوادگی هر دو لازم است."}
      </p>
      {isRepeat && (
        <Notice tone="warning" role="alert">
          دانش‌آموزی با همین نام قبلاً وارد شده؛ برای ثبت به هر حال، دوباره تپ کن.
        </Notice>
      )}
      {students.length > 0 && (
        <>
          <p className="text-muted-foreground text-sm">
            تعداد دانش‌آموزان: {toPersianDigits(students.length)}
          </p>
          <ul className="flex flex-wrap gap-2">
            {students.map((student, place) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: two students may share a name, and the place is all that tells them apart.
              <li key={place} className="chip ps-3.5 pe-1">
                {fullNameOf(student)}
                <Button
                  variant="ghost"
                  size="xs"
                  className="size-8 rounded-full p-0 text-muted-foreground"
                  aria-label={`حذف ${fullNameOf(student)}`}
                  onClick={() => {
                    // To a finger it would open the keyboard.
                    if (worksByKeys()) firstNameField.current?.focus();
                    setStudents(students.filter((_, index) => index !== place));
                  }}
                >
                  <X />
                </Button>
              </li>
            ))}
          </ul>
        </>
      )}
      <Button size="lg" className="mt-auto w-full" onClick={finish}>
        ادامه
      </Button>
    </div>
  );
}

function isComplete({ firstName, lastName }: typeof EMPTY): boolean {
  return Boolean(firstName.trim() && lastName.trim());
}

function keyOf({ firstName, lastName }: typeof EMPTY): string {
  return `${normalizeStudentName(firstName)}|${normalizeStudentName(lastName)}`;
}
