import { CircleAlert, FileText, Share2 } from "lucide-react";
import { type ReactNode, useState } from "react";
import { useSheetClose } from "@/shell/controls/back-button";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { Notice } from "@/shell/controls/notice";
import {
  Sheet,
  SheetContent,
  SheetDescription,
  SheetFooter,
  SheetHeader,
  SheetTitle,
} from "@/shell/controls/sheet";
import { deliverOutputFile, type OutputMode } from "@/shell/output/deliver-output-file";
import { binaryFile } from "@/shell/output/output-file";
import { saveResultMessage } from "@/shell/output/output-messages";
import { blobToBase64 } from "@/shell/print/blob-to-base64";
import { useWrite } from "@/shell/use-write";
import { TeacherError } from "@/store/core/teacher-error";
import type { PdfResult } from "@/timetable/pdf/html-pdf";

interface PdfSheetProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  children: ReactNode;
}

/** Its content lives as long as the sheet is open, so every opening starts afresh. */
export function PdfSheet({ open, onOpenChange, children }: PdfSheetProps) {
  useSheetClose(open, () => onOpenChange(false));
  return (
    <Sheet open={open} onOpenChange={onOpenChange}>
      <SheetContent side="bottom">{children}</SheetContent>
    </Sheet>
  );
}

interface PdfExportProps {
  title: string;
  description: string;
  /** Makes the file. The sentence of a `TeacherError` is shown. */
  makePdf: () => Promise<PdfResult>;
  /** The choice of what to print, out of use while a file is being made. */
  children: ReactNode;
}

const ACTIONS = [
  { mode: "save", label: "ذخیره", variant: "quiet", Icon: FileText },
  { mode: "share", label: "اشتراک‌گذاری", variant: "default", Icon: Share2 },
] as const;

export function PdfExport({ title, description, makePdf, children }: PdfExportProps) {
  const { isBusy, error, run } = useWrite();
  const [outcome, setOutcome] = useState<string>();

  async function exportAs(mode: OutputMode) {
    setOutcome(undefined);
    await run(async () => setOutcome(await deliverPdf(await makePdf(), mode)), "گرفتن PDF ناموفق ماند.");
  }

  return (
    <>
      <SheetHeader>
        <SheetTitle>{title}</SheetTitle>
        <SheetDescription>{description}</SheetDescription>
      </SheetHeader>
      <div className="max-h-[56vh] overflow-y-auto overscroll-contain">
        <fieldset disabled={isBusy} className="grid min-w-0 gap-3 p-4">
          {children}
        </fieldset>
      </div>
      <SheetFooter>
        <output className="-mb-2 not-empty:mb-0">
          {error ? (
            <Notice tone="destructive" icon={CircleAlert}>
              {error}
            </Notice>
          ) : (
            outcome && <Notice tone="neutral">{outcome}</Notice>
          )}
        </output>
        <div className="grid grid-cols-2 gap-2.5">
          {ACTIONS.map(({ mode, label, variant, Icon }) => (
            <Button
              key={mode}
              variant={variant}
              busy={isBusy}
              disabled={isBusy}
              className={cn(isBusy && "py-1 text-xs leading-tight")}
              onClick={() => exportAs(mode)}
            >
              <Icon />
              {isBusy ? "در حال ساخت PDF…" : label}
            </Button>
          ))}
        </div>
      </SheetFooter>
    </>
  );
}

/** Gives what the teacher reads of a delivered file. */
async function deliverPdf({ blob, fileName }: PdfResult, mode: OutputMode): Promise<string> {
  const file = binaryFile({ name: fileName, mime: "application/pdf", base64: await blobToBase64(blob) });
  const { result, location } = await deliverOutputFile(file, mode, { keepEarlier: true });
  switch (result) {
    case "saved":
      return saveResultMessage(result, location);
    case "downloaded":
      return `PDF با نام «${fileName}» دانلود شد.`;
    case "shared":
      return "PDF ساخته شد و برگه‌ی اشتراک باز شد.";
    case "cancelled":
      return "اشتراک لغو شد؛ فایل موقت پاک شد.";
    case "error":
      throw new TeacherError("تحویل فایل ناموفق ماند؛ دوباره تلاش کن.");
  }
}
