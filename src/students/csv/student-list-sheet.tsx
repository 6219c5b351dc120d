import { Download, Share2, TriangleAlert, Upload, UserPlus } from "lucide-react";
import { type ReactNode, useRef } from "react";
import { useSheetClose } from "@/shell/controls/back-button";
import { Button, Spinner } from "@/shell/controls/button";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { Notice } from "@/shell/controls/notice";
import { Sheet, SheetContent, SheetDescription, SheetHeader, SheetTitle } from "@/shell/controls/sheet";
import { useOpeningCount } from "@/shell/controls/use-opening-count";
import { toPersianDigits } from "@/store/rules/digits";
import type { StudentCsvRow } from "./parse-student-csv";
import { STUDENT_CSV_HEADERS } from "./student-csv-file";
import { type StudentListFileInput, useStudentListFile } from "./use-student-list-file";

interface StudentListSheetProps extends StudentListFileInput {
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/** Gives the class list out as a file, and takes students in from one. */
export function StudentListSheet({ open, onOpenChange, ...input }: StudentListSheetProps) {
  // A preview of an earlier opening would be compared with students who have changed since.
  const opening = useOpeningCount(open);
  useSheetClose(open, () => onOpenChange(false));
  return (
    <Sheet open={open} onOpenChange={onOpenChange}>
      <SheetContent side="bottom">
        <SheetHeader>
          <SheetTitle>فهرست دانش‌آموزان</SheetTitle>
          <SheetDescription>
            می‌تونی لیست رو دریافت کنی و یا از فایلی که داری لیست رو وارد کنی.
          </SheetDescription>
        </SheetHeader>
        <ListFile key={opening} {...input} />
      </SheetContent>
    </Sheet>
  );
}

function ListFile(input: StudentListFileInput) {
  const { status, busy, mode, preview, exportStudentCsv, readFile, confirmStudentImport } =
    useStudentListFile(input);
  const picker = useRef<HTMLInputElement>(null);
  const cannotExport = busy === "export" || input.rows.length === 0;
  const isReading = busy === "import" && !preview;

  return (
    <div className="grid gap-5 p-4">
      <Section title="گرفتن خروجی">
        <div className="grid grid-cols-2 gap-2">
          <Button variant="quiet" disabled={cannotExport} onClick={() => exportStudentCsv("save")}>
            {busy === "export" && mode === "save" ? <Spinner /> : <Download />}
            ذخیره در گوشی
          </Button>
          <Button variant="quiet" disabled={cannotExport} onClick={() => exportStudentCsv("share")}>
            {busy === "export" && mode === "share" ? <Spinner /> : <Share2 />}
            اشتراک‌گذاری
          </Button>
        </div>
      </Section>
      <Section title="وارد کردن با فایل">
        <input
          ref={picker}
          type="file"
          hidden
          accept=".csv,.txt,text/csv,text/plain"
          onChange={async ({ currentTarget }) => {
            const [file] = currentTarget.files ?? [];
            if (file) await readFile(file);
            // The same file can be chosen again once it is mended.
            currentTarget.value = "";
          }}
        />
        <Button variant="quiet" disabled={busy === "import"} onClick={() => picker.current?.click()}>
          {isReading ? <Spinner /> : <Upload />}
          انتخاب فایل
        </Button>
        <p className="text-muted-foreground text-xs">
          داخل فایل باید همین‌ها باشد: {STUDENT_CSV_HEADERS.slice(0, 4).join("، ")} …
        </p>
      </Section>
      {preview && (
        <section className="grid gap-3 border-line border-t pt-4">
          <p className="font-semibold">
            {toPersianDigits(`${preview.rows.length} ردیف؛ ${preview.duplicates} تکراری (رد می‌شود).`)}
          </p>
          <Doubts rows={preview.rows} />
          <Button disabled={busy === "import"} onClick={() => confirmStudentImport(preview)}>
            {busy === "import" ? <Spinner /> : <UserPlus />}
            افزودن به کلاس «{input.className}»
          </Button>
        </section>
      )}
      {status?.kind === "err" && <ErrorBanner>{status.text}</ErrorBanner>}
      <output className="contents">
        {status?.kind === "ok" && <Notice tone="neutral">{status.text}</Notice>}
      </output>
    </div>
  );
}

function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="grid gap-2">
      <h3 className="font-semibold text-sm">{title}</h3>
      {children}
    </section>
  );
}

/** What the teacher should know of some rows before they are taken in. */
function Doubts({ rows }: { rows: readonly StudentCsvRow[] }) {
  const suspects = rows.filter((row) => row.nationalCodeSuspect).length;
  const unreadable = rows.filter((row) => row.birthdateUnreadable);
  return (
    <>
      {suspects > 0 && (
        <Notice tone="warning" icon={TriangleAlert}>
          کد ملی {toPersianDigits(suspects)} ردیف معتبر به نظر نمی‌رسد (رقم کنترل)؛ ثبت همین‌طور ممکن است و بعداً
          می‌توانی درستش کنی.
        </Notice>
      )}
      {unreadable.length > 0 && (
        <ErrorBanner>
          تاریخ تولد در {toPersianDigits(unreadable.length)} ردیف خوانده نشد (
          {unreadable.map(({ line }) => `ردیف ${toPersianDigits(line)}`).join("، ")})؛ این ردیف‌ها ثبت نمی‌شوند.
          تاریخ را شمسی بنویس (مثل ۱۳۹۲/۵/۱۴) و فایل را دوباره بده.
        </ErrorBanner>
      )}
    </>
  );
}
