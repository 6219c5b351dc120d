import { useState } from "react";
import { deliverOutputFile, type OutputMode } from "@/shell/output/deliver-output-file";
import { saveResultMessage, shareResultMessage } from "@/shell/output/output-messages";
import { toPersianDigits } from "@/store/rules/digits";
import { importStudentRows } from "./import-student-rows";
import { type ExistingStudent, parseStudentCsv, type StudentCsvRow } from "./parse-student-csv";
import { type StudentExportRow, studentCsvFile } from "./student-csv-file";

interface Status {
  kind: "ok" | "err";
  text: string;
}

interface Preview {
  rows: StudentCsvRow[];
  duplicates: number;
}

export interface StudentListFileInput {
  /** The classroom's students in the order in which they are written. */
  rows: readonly StudentExportRow[];
  existing: readonly ExistingStudent[];
  /** Takes the students of a file in. */
  classroomId: string;
  className: string;
}

/** What the sheet of the class list's file does, one thing at a time, and what came of it. */
export function useStudentListFile({ rows, existing, classroomId, className }: StudentListFileInput) {
  const [status, setStatus] = useState<Status>();
  const [busy, setBusy] = useState<"export" | "import">();
  const [mode, setMode] = useState<OutputMode>("save");
  const [preview, setPreview] = useState<Preview>();

  async function run(action: "export" | "import", work: () => Promise<Status | undefined>, failure: string) {
    setBusy(action);
    setStatus(undefined);
    try {
      setStatus(await work());
    } catch {
      setStatus({ kind: "err", text: failure });
    } finally {
      setBusy(undefined);
    }
  }

  function exportStudentCsv(chosen: OutputMode) {
    setMode(chosen);
    return run(
      "export",
      async () => {
        const { result, location } = await deliverOutputFile(studentCsvFile(rows), chosen, {
          keepEarlier: true,
        });
        const told = chosen === "save" ? saveResultMessage(result, location) : shareResultMessage(result);
        return { kind: result === "error" ? "err" : "ok", text: told || "خروجی گرفته شد." };
      },
      "گرفتن خروجی ناموفق ماند؛ دوباره تلاش کن.",
    );
  }

  function readFile(file: File) {
    return run(
      "import",
      async () => {
        const bytes = new Uint8Array(await file.arrayBuffer());
        const read = parseStudentCsv(bytes, { existing, className });
        setPreview(read.ok ? { rows: read.rows, duplicates: read.duplicates.length } : undefined);
        return read.ok ? undefined : { kind: "err", text: read.error || "فایل خوانده نشد." };
      },
      "فایل خوانده نشد؛ از CSV بگیر.",
    );
  }

  function confirmStudentImport({ rows: read }: Preview) {
    return run(
      "import",
      async () => {
        const { added, duplicates, errors } = await importStudentRows(read, classroomId);
        if (added > 0) setPreview(undefined);
        return {
          kind: added > 0 ? "ok" : "err",
          text: toPersianDigits(`${added} افزوده، ${duplicates} تکراری رد شد، ${errors} خطا`),
        };
      },
      "ورودی ناموفق ماند؛ هیچ چیز نوشته نشد.",
    );
  }

  return { status, busy, mode, preview, exportStudentCsv, readFile, confirmStudentImport };
}
