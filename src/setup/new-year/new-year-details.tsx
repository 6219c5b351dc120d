import { type ReactNode, useId } from "react";
import { Button } from "@/shell/controls/button";
import { Checkbox } from "@/shell/controls/checkbox";
import { Notice } from "@/shell/controls/notice";
import { SaveBar } from "@/shell/controls/save-bar";
import { TextField } from "@/shell/controls/text-field";
import { branchOf } from "@/store/rules/classrooms";
import { toPersianDigits } from "@/store/rules/digits";
import { gradeOrdinalFa } from "@/store/rules/grades";
import { BranchPicker } from "../classroom/branch-picker";
import { MySubjectsPicker } from "../classroom/my-subjects-picker";
import { newGradeFor, newYearDetailsError } from "./new-year-rules";
import { carriedOf, type NewYearEntry } from "./use-new-year-drafts";

interface NewYearDetailsProps {
  /** Those that continue. */
  entries: readonly NewYearEntry[];
  target: string;
  onNext: () => void;
  onBack: () => void;
}

/** Second step: the name, the subjects and the pupils of each new classroom. */
export function NewYearDetails({ entries, target, onNext, onBack }: NewYearDetailsProps) {
  const [problem] = entries.flatMap(({ classroom, draft }) => {
    const sentence = newYearDetailsError(classroom, draft);
    return sentence ? [entries.length > 1 ? `«${classroom.name}»: ${sentence}` : sentence] : [];
  });
  return (
    <>
      {entries.map((entry) => (
        <ClassroomDetails key={entry.classroom.id} entry={entry} target={target} />
      ))}
      <SaveBar className="grid gap-2">
        {problem && <Notice tone="warning">{problem}</Notice>}
        <div className="grid grid-cols-[1fr_2fr] gap-2">
          <Button size="lg" variant="secondary" onClick={onBack}>
            برگشت
          </Button>
          <Button size="lg" disabled={problem !== undefined} onClick={onNext}>
            مرور
          </Button>
        </div>
      </SaveBar>
    </>
  );
}

function ClassroomDetails({ entry, target }: { entry: NewYearEntry; target: string }) {
  const { classroom, draft, change } = entry;
  const grade = draft.action === "promote" ? newGradeFor("promote", classroom.grade) : classroom.grade;
  if (!grade) return null;
  const branch = draft.branch ?? branchOf(classroom);
  return (
    <section aria-label={classroom.name} className="card grid gap-4 p-4">
      <h2 className="wrap-anywhere font-bold text-lg">
        {classroom.name} ← پایه‌ی {gradeOrdinalFa(grade)}، {target}
      </h2>
      <TextField
        label="نام کلاس تازه"
        value={draft.newName}
        onChange={(event) => change({ newName: event.target.value })}
      />
      <BranchPicker
        grade={grade}
        value={branch}
        onChange={(next) => change({ branch: next, subjectIds: undefined })}
      />
      <MySubjectsPicker
        grade={grade}
        branch={branch}
        value={draft.subjectIds ?? []}
        onChange={(subjectIds) => change({ subjectIds })}
      />
      {draft.action === "promote" && <CarriedStudents entry={entry} />}
    </section>
  );
}

function CarriedStudents({ entry }: { entry: NewYearEntry }) {
  const { students, draft, change } = entry;
  const id = useId();
  const carried = carriedOf(entry);
  const hasSensitive = carried.some(({ specialNeeds, familyStatus }) => specialNeeds?.length || familyStatus);

  function toggle(studentId: string) {
    const carry = new Set(draft.carry);
    if (!carry.delete(studentId)) carry.add(studentId);
    change({ carry });
  }

  return (
    <fieldset aria-labelledby={id} className="grid min-w-0 gap-2 border-line border-t pt-4">
      <div className="flex flex-wrap items-center gap-2">
        <span id={id} className="min-w-0 grow basis-48 font-semibold">
          دانش‌آموزانی که با کلاس می‌آیند ({toPersianDigits(carried.length)} از{" "}
          {toPersianDigits(students.length)})
        </span>
        <div className="flex gap-2">
          <Button
            variant="quiet"
            size="sm"
            onClick={() => change({ carry: new Set(students.map((student) => student.id)) })}
          >
            همه
          </Button>
          <Button variant="quiet" size="sm" onClick={() => change({ carry: new Set() })}>
            هیچ
          </Button>
        </div>
      </div>
      <p className="text-muted-foreground text-sm leading-[1.9]">
        هر کس تیک بخورد در کلاس تازه با همان هویت (نام، کد ملی، شماره‌ها، تاریخ تولد) ثبت‌نام می‌شود؛ سابقه‌ی
        امسالش در «سال‌های قبل» پرونده‌اش می‌ماند.
      </p>
      <div className="grid grid-cols-[repeat(auto-fill,minmax(calc(9.5rem*var(--font-scale)),1fr))] gap-x-3 sm:grid-cols-3 lg:grid-cols-4">
        {students.map(({ id: studentId, firstName, lastName }) => (
          <TickedLine
            key={studentId}
            isTicked={draft.carry.has(studentId)}
            onToggle={() => toggle(studentId)}
          >
            {lastName}، {firstName}
          </TickedLine>
        ))}
      </div>
      {hasSensitive && (
        <TickedLine
          isTicked={draft.copySensitive}
          onToggle={() => change({ copySensitive: !draft.copySensitive })}
        >
          <b className="block font-semibold">نیاز ویژه و وضعیت خانوادگی هم به کلاس تازه بیاید</b>
          <span className="text-muted-foreground">اگر تیک نزنی، فقط در پرونده‌ی سال قبل دیده می‌شود.</span>
        </TickedLine>
      )}
    </fieldset>
  );
}

interface TickedLineProps {
  isTicked: boolean;
  onToggle: () => void;
  children: ReactNode;
}

function TickedLine({ isTicked, onToggle, children }: TickedLineProps) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the checkbox is the label's first child.
    <label className="flex min-h-11 min-w-0 items-center gap-2.5 py-1.5 text-sm">
      <Checkbox checked={isTicked} onChange={onToggle} />
      <span className="wrap-anywhere min-w-0">{children}</span>
    </label>
  );
}
