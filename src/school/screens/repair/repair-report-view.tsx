import { CircleCheck } from "lucide-react";
import { Button } from "@/shell/controls/button";
import { Notice } from "@/shell/controls/notice";
import type { HistoryConflict } from "@/store/repositories/student-history";
import { toPersianDigits } from "@/store/rules/digits";
import { shamsiDate } from "@/sync/backup/export-tables";
import type { RepairReport } from "./school-repair";

const REPAIR_CONFLICT_TEXT = { attendance: "حضور روز", examResults: "ارزشیابی", aiResults: "گزارش هوشمند" };

export function RepairReportView({ report, onClose }: { report: RepairReport; onClose: () => void }) {
  const { linked, moved, removed, kept, server } = report;
  return (
    <div className="wrap-anywhere grid gap-4">
      <p role="status" className="flex items-center gap-2.5 font-bold text-lg">
        <CircleCheck aria-hidden className="size-6 flex-none text-success" />
        ترمیم انجام شد
      </p>
      <div className="grid gap-1">
        <p>{`${toPersianDigits(linked)} دانش‌آموز تو به فهرست مدرسه وصل شد.`}</p>
        {moved > 0 && <p>{`${toPersianDigits(moved)} ثبت از ردیف‌های تکراری به ردیف‌های تو رفت.`}</p>}
        <p>{`${toPersianDigits(removed)} ردیف تکراری بی سابقه برداشته شد.`}</p>
      </div>
      {kept.length > 0 && (
        <Notice tone="warning">
          <p>
            این ردیف‌های تکراری ماندند، چون همان روز یا همان ارزشیابی روی ردیف خودت هم ثبت شده بود (ثبت خودت
            دست نخورد):
          </p>
          <ul className="my-1.5 grid gap-1">
            {kept.map(({ duplicateId, name, conflicts }) => (
              <li key={duplicateId}>{`${name}: ${conflicts.map(conflictText).join("، ")}`}</li>
            ))}
          </ul>
          <p>ردیف مانده نشان «در فهرست مدرسه نیست» دارد؛ پس از بررسی، اگر خواستی خودت حذفش کن.</p>
        </Notice>
      )}
      {server === "pending" && <p>ثبت این ترمیم در مدرسه با اولین اتصال انجام می‌شود.</p>}
      {server === "error" && <p>ثبت ترمیم در مدرسه انجام نشد؛ کلاس روی گوشی درست است.</p>}
      <Button className="w-full" onClick={onClose}>
        بستن
      </Button>
    </div>
  );
}

function conflictText({ table, key }: HistoryConflict): string {
  const text = REPAIR_CONFLICT_TEXT[table];
  return table === "attendance" ? `${text} ${shamsiDate(key)}` : text;
}
