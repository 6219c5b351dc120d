import { Pencil, Phone } from "lucide-react";
import { memo } from "react";
import { Link } from "wouter";
import { isPhoneShell } from "@/platform/native";
import { StudentAvatar } from "@/roster/student-avatar";
import { linkTo } from "@/shell/addresses";
import { studentSchoolBadge } from "@/shell/classroom/student-school-badge";
import { Button, buttonClass } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { TickBox } from "@/shell/controls/tick-box";
import { useLongPress } from "@/shell/controls/use-long-press";
import type { Classroom, Student } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import { fullNameOf } from "@/store/rules/student-names";
import { phoneAddress } from "./phone-address";
import type { StatMode } from "./student-order";
import { StudentStatLine } from "./student-stat-line";
import { type StudentAttendanceStat, type StudentHint, studentHintLabel } from "./students-page-data";

export interface StudentRowProps {
  student: Student;
  /** The place in the shown list, counted from 1. */
  displayNumber: number;
  /** Tells whether the school still counts the student in. */
  classroom?: Classroom;
  context?: StudentHint;
  attendanceStat?: StudentAttendanceStat;
  statMode?: StatMode;
  today: string;
  selectMode?: boolean;
  selected?: boolean;
  onOpenAbsences: (student: Student) => void;
  onToggleSelect: (student: Student) => void;
  onStartSelection: (student: Student) => void;
}

/** Leads to the student's profile; while students are being selected it is a box to tick. */
export const StudentRow = memo(function StudentRow(props: StudentRowProps) {
  return <li>{props.selectMode ? <SelectableRow {...props} /> : <LinkedRow {...props} />}</li>;
});

function LinkedRow({
  student,
  displayNumber,
  classroom,
  context,
  attendanceStat,
  statMode = "none",
  today,
  onOpenAbsences,
  onStartSelection,
}: StudentRowProps) {
  const { isPressed, handlers } = useLongPress(() => onStartSelection(student));
  const warning = studentHintLabel(context) ?? studentSchoolBadge(student, classroom);
  return (
    <div
      className={cn(
        "relative flex h-full min-h-16 items-center gap-3 py-2 ps-4 pe-1.5 has-[a[data-profile]:active]:bg-muted",
        isPressed && "ring-2 ring-ring ring-inset",
      )}
    >
      <StudentAvatar displayNumber={String(displayNumber)} />
      <div className="grid min-w-0 flex-1">
        {/* Its area is the whole row, without holding the buttons in it. */}
        <Link
          href={linkTo("/student", { id: student.id })}
          data-profile
          draggable={false}
          className="select-none wrap-anywhere font-semibold leading-[1.6] [-webkit-touch-callout:none] after:absolute after:inset-0 focus-visible:outline-none focus-visible:after:outline-3 focus-visible:after:outline-ring focus-visible:after:-outline-offset-3"
          onContextMenu={(event) => event.preventDefault()}
          {...handlers}
        >
          {fullNameOf(student)}
          {isSpecial(student) && (
            <span className="ms-2 inline-block size-2 rounded-full bg-(--cat-grape-vivid) align-[2px]" />
          )}
        </Link>
        {warning ? (
          <p className="font-medium text-warning-foreground text-xs">{warning}</p>
        ) : (
          <PhoneLine phone={student.parentPhone} />
        )}
        <StudentStatLine
          student={student}
          stat={attendanceStat}
          statMode={statMode}
          today={today}
          onOpenAbsences={onOpenAbsences}
        />
      </div>
      {isPhoneShell() ? <CallButton student={student} /> : <EditLink student={student} />}
    </div>
  );
}

function SelectableRow({ student, displayNumber, selected = false, onToggleSelect }: StudentRowProps) {
  const name = fullNameOf(student);
  return (
    // biome-ignore lint/a11y/useSemanticElements: the whole row is the box, with an avatar and two lines in it.
    <button
      type="button"
      role="checkbox"
      aria-checked={selected}
      aria-label={`انتخاب ${name} برای حذف`}
      onClick={() => onToggleSelect(student)}
      className={cn(
        "flex h-full min-h-16 w-full select-none items-center gap-3 py-2 ps-4 pe-4 text-start focus-visible:-outline-offset-3",
        selected ? "bg-destructive-tint" : "active:bg-muted",
      )}
    >
      <TickBox isTicked={selected} tickedClass="border-destructive bg-destructive text-on-destructive" />
      <StudentAvatar displayNumber={String(displayNumber)} />
      <span className="grid min-w-0 flex-1">
        <span className="wrap-anywhere font-semibold leading-[1.6]">{name}</span>
        <PhoneLine phone={student.parentPhone} />
      </span>
    </button>
  );
}

function PhoneLine({ phone }: { phone: string | undefined }) {
  return (
    phone && (
      <span className="text-muted-foreground text-xs">
        <bdi dir="ltr">{toPersianDigits(phone)}</bdi>
      </span>
    )
  );
}

const actionClass = cn(
  buttonClass({ variant: "ghost", size: "icon" }),
  "z-1 flex-none text-muted-foreground",
);

function CallButton({ student }: { student: Student }) {
  const { parentPhone } = student;
  const address = parentPhone && phoneAddress(parentPhone);
  const label = parentPhone ? `تماس با والدین ${fullNameOf(student)}` : "شماره‌ی والدین ثبت نشده";
  if (!address) {
    return (
      <Button disabled aria-label={label} className={actionClass} variant="ghost" size="icon">
        <Phone />
      </Button>
    );
  }
  return (
    <a href={address} aria-label={label} className={actionClass}>
      <Phone />
    </a>
  );
}

function EditLink({ student }: { student: Student }) {
  return (
    <Link
      href={linkTo("/student/edit", { id: student.id })}
      aria-label={`ویرایش ${fullNameOf(student)}`}
      className={actionClass}
    >
      <Pencil />
    </Link>
  );
}

function isSpecial({ specialNeeds, familyStatus }: Student): boolean {
  return Boolean(specialNeeds?.length || (familyStatus && familyStatus.parentsStatus !== "together"));
}
