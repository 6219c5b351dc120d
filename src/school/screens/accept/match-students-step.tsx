import { TriangleAlert } from "lucide-react";
import { type ReactNode, useId, useState } from "react";
import { Button } from "@/shell/controls/button";
import { Checkbox } from "@/shell/controls/checkbox";
import { cn } from "@/shell/controls/cn";
import { ActionError } from "@/shell/controls/field";
import { Notice } from "@/shell/controls/notice";
import { SelectNative } from "@/shell/controls/select-native";
import type { Student } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import { fullNameOf } from "@/store/rules/student-names";
import {
  DOUBLE_PAIR_MESSAGE,
  initialChoice,
  type MatchChoice,
  type MatchPlan,
  type MatchRow,
  mergeLooksWrong,
} from "../../link/match-students";

interface MatchStudentsStepProps {
  plan: MatchPlan;
  /** The teacher's students of the classroom. */
  mine: readonly Student[];
  sameGrade: boolean;
  busy: boolean;
  error: string | undefined;
  onBack: () => void;
  onAccept: (choice: MatchChoice) => void;
  schedulePanel?: ReactNode;
}

const RULES = {
  person: { label: "سال قبل", tone: "badge-success" },
  bidx: { label: "کد ملی", tone: "badge-success" },
  name: { label: "نام", tone: "badge-warning" },
};

export function MatchStudentsStep(props: MatchStudentsStepProps) {
  const { plan, mine, sameGrade, busy, error, onBack, onAccept, schedulePanel } = props;
  const [choice, setChoice] = useState<MatchChoice>(() => initialChoice(plan));
  const choose = (row: MatchRow, target: string | null) =>
    setChoice(new Map(choice).set(row.school.id, target));

  const certain = plan.rows.filter(({ rule }) => rule === "person" || rule === "bidx");
  const nameOnly = plan.rows.filter(({ rule }) => rule === "name");
  const ambiguous = plan.rows.filter(({ rule }) => rule === "ambiguous");
  const fresh = plan.rows.filter(({ rule }) => rule === "added");

  const chosen = plan.rows.flatMap(({ school }) => choice.get(school.id) ?? []);
  const taken = new Set(chosen);
  const paired = taken.size;
  const added = plan.rows.length - chosen.length;
  const staying = mine.filter(({ id }) => !taken.has(id));
  const stays = staying.length;
  const isDouble = chosen.length > taken.size;

  const linesOf = (rows: readonly MatchRow[]) =>
    rows.map((row) => (
      <SuggestedRow
        key={row.school.id}
        row={row}
        own={mine.find(({ id }) => id === row.suggested)}
        checked={row.suggested !== null && choice.get(row.school.id) === row.suggested}
        onToggle={(isChecked) => choose(row, isChecked ? row.suggested : null)}
      />
    ));

  return (
    <div className="wrap-anywhere grid gap-4">
      <div className="flex flex-wrap gap-1.5">
        <Count className="badge-success" count={certain.length} word="قطعی" />
        <Count className="badge-warning" count={nameOnly.length} word="فقط نام" />
        {ambiguous.length > 0 && (
          <Count className="badge-destructive" count={ambiguous.length} word="چند گزینه" />
        )}
        <Count className="badge-info" count={fresh.length} word="تازه" />
        <Count count={stays} word="فقط نزد تو" />
      </div>
      {certain.length > 0 && (
        <Group title="سال قبل یا کد ملی یکی است، تیک‌خورده">
          <ul className="rows rounded-md border border-line [--rule-start:48px]">{linesOf(certain)}</ul>
        </Group>
      )}
      {nameOnly.length > 0 && (
        <Group title="فقط نام یکی است؛ خودت تیک بزن">
          <ul className="rows rounded-md border border-line [--rule-start:48px]">{linesOf(nameOnly)}</ul>
        </Group>
      )}
      {ambiguous.length > 0 && (
        <Group title="چند ردیف شبیه است؛ خودت انتخاب کن">
          {ambiguous.map((row) => {
            const name = fullNameOf(row.school).trim();
            const own = choice.get(row.school.id) ?? null;
            return (
              <div key={row.school.id} className="grid gap-1">
                <span className="font-semibold text-sm">{name}</span>
                <SelectNative
                  aria-label={`جفت ${name}`}
                  value={own ?? ""}
                  onChange={(event) => choose(row, event.target.value || null)}
                >
                  <option value="">افزوده شود</option>
                  {mine
                    .filter(({ id }) => id === own || !taken.has(id))
                    .map((student) => (
                      <option key={student.id} value={student.id}>
                        {fullNameOf(student)}
                      </option>
                    ))}
                </SelectNative>
              </div>
            );
          })}
        </Group>
      )}
      <Group title="بقیه">
        {added > 0 && (
          <p className="text-sm">
            <span className="badge badge-info me-1.5">افزوده</span>
            {`${toPersianDigits(added)} دانش‌آموز از فهرست مدرسه به کلاست افزوده می‌شود`}
          </p>
        )}
        {stays > 0 && (
          <p className="text-sm">
            <span className="badge me-1.5">می‌ماند</span>
            {`${namesOf(staying)}: در فهرست مدرسه نیست؛ با سابقه‌اش می‌ماند`}
          </p>
        )}
      </Group>
      {mergeLooksWrong({ sameGrade, paired, added, stays }) && (
        <Notice tone="warning" role="alert" icon={TriangleAlert}>
          به نظر می‌رسد این همان دانش‌آموزان باشند ولی جفت نشدند. پیش از ادامه بررسی کن: ردیف‌های «فقط نام» را
          تیک بزن یا «برگشت» را بزن.
        </Notice>
      )}
      {schedulePanel}
      {isDouble && <ActionError>{DOUBLE_PAIR_MESSAGE}</ActionError>}
      {error && <ActionError>{error}</ActionError>}
      <p className="text-muted-foreground text-sm">
        {`${toPersianDigits(paired)} جفت، ${toPersianDigits(added)} افزوده، ${toPersianDigits(stays)} می‌ماند`}
      </p>
      <div className="flex gap-2">
        <Button variant="secondary" className="flex-1" disabled={busy} onClick={onBack}>
          برگشت
        </Button>
        <Button className="flex-2" busy={busy} disabled={isDouble} onClick={() => onAccept(choice)}>
          {`پذیرش با ${toPersianDigits(paired)} جفت`}
        </Button>
      </div>
    </div>
  );
}

function Count({ className, count, word }: { className?: string; count: number; word: string }) {
  return <span className={cn("badge", className)}>{`${toPersianDigits(count)} ${word}`}</span>;
}

function Group({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="grid gap-2">
      <h3 className="font-semibold">{title}</h3>
      {children}
    </section>
  );
}

interface SuggestedRowProps {
  row: MatchRow;
  own: Student | undefined;
  checked: boolean;
  onToggle: (isChecked: boolean) => void;
}

function SuggestedRow({ row, own, checked, onToggle }: SuggestedRowProps) {
  const id = useId();
  const { school, rule, codeMismatch } = row;
  const label = rule === "person" || rule === "bidx" || rule === "name" ? RULES[rule] : undefined;
  return (
    <li>
      <label
        htmlFor={id}
        className="flex min-h-14 cursor-pointer items-center gap-3 px-3.5 py-2 active:bg-muted"
      >
        <Checkbox id={id} checked={checked} onChange={(event) => onToggle(event.target.checked)} />
        <span className="grid min-w-0 flex-1">
          <span className="font-semibold">{fullNameOf(school)}</span>
          {own && <span className="text-muted-foreground text-xs">{`ردیف تو: ${fullNameOf(own)}`}</span>}
          {codeMismatch && (
            <span className="text-destructive-foreground text-xs">کد ملی یکی نیست، بررسی کن</span>
          )}
        </span>
        {label && (
          <span className={cn("badge", codeMismatch ? "badge-destructive" : label.tone)}>{label.label}</span>
        )}
      </label>
    </li>
  );
}

function namesOf(students: readonly Student[]): string {
  const names = students.slice(0, 3).map(fullNameOf).join("، ");
  const others = students.length - 3;
  return others > 0 ? `${names} و ${toPersianDigits(others)} نفر دیگر` : names;
}
