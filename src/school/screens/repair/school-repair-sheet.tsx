import { useEffect, useRef, useState } from "react";
import { Button, Spinner } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import { Notice } from "@/shell/controls/notice";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { toPersianDigits } from "@/store/rules/digits";
import { identityPatchFor } from "@/store/rules/school-merge";
import { normalizeStudentName } from "@/store/rules/student-names";
import { webDownloadConfirmText } from "@/sync/backup/account-data-texts";
import { saveBackupBeforeReplace } from "@/sync/backup/save-before-replace";
import { WebDownloadQuestion } from "@/sync/backup/web-download-question";
import type { IdentityAnswers, IdentityQuestion } from "../../link/store-merged-classroom";
import { IdentityChoice, isAnswered } from "../identity-choice";
import { RepairReportView } from "./repair-report-view";
import { RepairRowView } from "./repair-row-view";
import {
  applySchoolRepair,
  previewSchoolRepair,
  type RepairPair,
  type RepairPreview,
  type RepairReport,
  schoolRepairBackupFileName,
} from "./school-repair";

type Step =
  | { name: "loading" | "preview" | "working" }
  | { name: "web_confirm"; file: string; answer: (isSaved: boolean) => void }
  | { name: "done"; report: RepairReport }
  | { name: "error"; text: string };

const NOT_LINKED = "این کلاس پیوند زنده با مدرسه ندارد.";
const HALF_REPAIRED =
  "ترمیم نیمه ماند. پشتیبان روی گوشی هست؛ شیت را ببند و دوباره باز کن تا وضعیت تازه را ببینی.";

interface SchoolRepairSheetProps {
  classroomId: string;
  onClose: () => void;
}

/** Joins students who stand twice in a linked classroom. Nothing is written before a backup is safe. */
export function SchoolRepairSheet({ classroomId, onClose }: SchoolRepairSheetProps) {
  const [step, setStep] = useState<Step>({ name: "loading" });
  const [preview, setPreview] = useState<RepairPreview>();
  const [note, setNote] = useState<string>();
  const isClosed = useRef(false);

  useEffect(() => {
    let isOpen = true;
    previewSchoolRepair(classroomId).then(
      (found) => {
        if (!isOpen) return;
        setPreview(found ?? undefined);
        setStep(found ? { name: "preview" } : { name: "error", text: NOT_LINKED });
      },
      () => isOpen && setStep({ name: "error", text: "خطا در بارگذاری دانش‌آموزان" }),
    );
    return () => {
      isOpen = false;
    };
  }, [classroomId]);

  function close() {
    if (step.name === "working") return;
    isClosed.current = true;
    if (step.name === "web_confirm") step.answer(false);
    onClose();
  }

  async function repair(pairs: readonly RepairPair[], answers: IdentityAnswers) {
    if (!preview) return;
    setNote(undefined);
    setStep({ name: "working" });
    const backup = await saveBackupBeforeReplace({
      fileName: schoolRepairBackupFileName,
      confirmWebDownload: (file) => new Promise((answer) => setStep({ name: "web_confirm", file, answer })),
    });
    if (isClosed.current) return;
    if (!backup.ok) {
      setNote(
        backup.reason === "cancelled"
          ? "ترمیم انجام نشد؛ هیچ چیز عوض نشد."
          : "ذخیره‌ی پشتیبان ناموفق بود، پس ترمیم انجام نشد و هیچ چیز عوض نشد.",
      );
      setStep({ name: "preview" });
      return;
    }
    setStep({ name: "working" });
    try {
      const report = await applySchoolRepair(preview, pairs, answers, backup);
      setStep({ name: "done", report });
    } catch {
      setStep({ name: "error", text: HALF_REPAIRED });
    }
  }

  return (
    <ResponsiveSheet open onClose={close} title="ترمیم تطبیق با فهرست مدرسه">
      {step.name === "loading" && <Spinner className="mx-auto my-6 size-6" />}
      {preview && (
        // What she has chosen must outlive the question about the file.
        <div hidden={step.name !== "preview" && step.name !== "working"}>
          <RepairChoices
            preview={preview}
            isWorking={step.name === "working"}
            note={note}
            onLater={close}
            onRepair={(pairs, answers) => void repair(pairs, answers)}
          />
        </div>
      )}
      {step.name === "web_confirm" && (
        <WebDownloadQuestion
          question={webDownloadConfirmText(step.file).replace(
            "پیش از پاک شدن اطلاعات این گوشی",
            "پیش از ترمیم",
          )}
          onAnswer={step.answer}
        />
      )}
      {step.name === "done" && <RepairReportView report={step.report} onClose={onClose} />}
      {step.name === "error" && (
        <div className="grid gap-4">
          <ActionError>{step.text}</ActionError>
          <Button variant="secondary" onClick={onClose}>
            بستن
          </Button>
        </div>
      )}
    </ResponsiveSheet>
  );
}

interface RepairChoicesProps {
  preview: RepairPreview;
  isWorking: boolean;
  note: string | undefined;
  onLater: () => void;
  onRepair: (pairs: readonly RepairPair[], answers: IdentityAnswers) => void;
}

function RepairChoices({ preview, isWorking, note, onLater, onRepair }: RepairChoicesProps) {
  const { rows, olds, classroom } = preview;
  const [choices, setChoices] = useState<ReadonlyMap<string, string>>(
    () =>
      new Map(
        rows.flatMap((row) => (row.checked && row.suggested ? [[row.duplicateId, row.suggested]] : [])),
      ),
  );
  const [answers, setAnswers] = useState<IdentityAnswers>(new Map());

  const isDouble = new Set(choices.values()).size < choices.size;
  const chosenRows = isDouble ? [] : rows.filter(({ duplicateId }) => choices.has(duplicateId));
  const pairs = chosenRows.map(({ duplicateId }) => ({
    duplicateId,
    oldId: choices.get(duplicateId) ?? "",
  }));
  const questions = chosenRows.flatMap(({ duplicate }): IdentityQuestion[] => {
    const own = olds.find(({ id }) => id === choices.get(duplicate.id));
    const fields = own ? identityPatchFor(own, duplicate, normalizeStudentName).ask : [];
    if (!own || !fields.length) return [];
    const identityOf = ({ firstName, lastName, nationalCode = "" }: typeof own) => ({
      firstName,
      lastName,
      nationalCode,
    });
    return [
      {
        orgStudentId: duplicate.id,
        studentRecordId: own.id,
        fields,
        school: identityOf(duplicate),
        mine: identityOf(own),
      },
    ];
  });
  const records = chosenRows.reduce((sum, { historyTotal }) => sum + historyTotal, 0);
  const found = rows.filter(({ candidates }) => candidates.length);
  const alone = rows.length - found.length;

  function choose(duplicateId: string, oldId: string | null) {
    const next = new Map(choices);
    if (oldId) next.set(duplicateId, oldId);
    else next.delete(duplicateId);
    setChoices(next);
    // Given for another pair.
    const kept = new Map(answers);
    kept.delete(duplicateId);
    setAnswers(kept);
  }

  return (
    <div className="wrap-anywhere grid gap-4">
      <p className="font-semibold">
        {found.length
          ? `${toPersianDigits(found.length)} دانش‌آموز «${classroom.name}» دو بار در کلاس است: ردیف خودت با سابقه، و ردیفی که هنگام پذیرش از فهرست مدرسه ساخته شد.`
          : "ردیف تکراری‌ای در این کلاس پیدا نشد."}
      </p>
      <Notice tone="info">
        <p>
          ردیف خودت با همه‌ی سابقه‌اش می‌ماند و پیوند مدرسه را می‌گیرد. هر چیزی که روی ردیف تکراری ثبت کرده‌ای به
          ردیف خودت می‌رود.
        </p>
        <p>
          ردیف تکراری فقط وقتی پاک می‌شود که هیچ سابقه‌ای رویش نمانده باشد. پیش از هر تغییر، یک پشتیبان کامل روی
          گوشی ذخیره می‌شود.
        </p>
      </Notice>
      {found.length > 0 && (
        <ul className="rows rounded-md border border-line">
          {found.map((row) => (
            <RepairRowView
              key={row.duplicateId}
              row={row}
              olds={olds}
              choice={choices.get(row.duplicateId)}
              disabled={isWorking}
              onChoose={(oldId) => choose(row.duplicateId, oldId)}
            />
          ))}
        </ul>
      )}
      {questions.map((question) => (
        <div key={question.orgStudentId} className="grid gap-3 rounded-md border border-line p-3.5">
          <h3 className="font-semibold">کدام درست است؟</h3>
          <IdentityChoice question={question} answers={answers} onAnswer={setAnswers} disabled={isWorking} />
        </div>
      ))}
      {alone > 0 && (
        <p className="text-muted-foreground text-sm">
          {`${toPersianDigits(alone)} دانش‌آموز فهرست مدرسه ردیف قدیمی ندارد (دانش‌آموز تازه است) و دست نمی‌خورد.`}
        </p>
      )}
      {isDouble && <ActionError>هر ردیف قدیمی فقط یک جفت دارد</ActionError>}
      {note && (
        <Notice tone="neutral" role="status">
          {note}
        </Notice>
      )}
      <p className="text-muted-foreground text-sm">
        {`${toPersianDigits(pairs.length)} جفت، ${toPersianDigits(records)} ثبت جابه‌جا می‌شود`}
      </p>
      <div className="flex gap-2">
        <Button variant="secondary" className="flex-1" disabled={isWorking} onClick={onLater}>
          بعداً
        </Button>
        <Button
          className="flex-2"
          busy={isWorking}
          disabled={!pairs.length || !isAnswered(questions, answers)}
          onClick={() => onRepair(pairs, answers)}
        >
          {`پشتیبان و ترمیم ${toPersianDigits(pairs.length)} جفت`}
        </Button>
      </div>
    </div>
  );
}
