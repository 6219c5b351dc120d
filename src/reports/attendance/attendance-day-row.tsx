import { Pencil, Trash2 } from "lucide-react";
import { useLocation } from "wouter";
import type { AttendanceSummary } from "@/roster/attendance-service";
import { linkTo } from "@/shell/addresses";
import { ListRow } from "@/shell/controls/list-row";
import { RowAction } from "@/shell/controls/row-action";
import { JALALI_MONTHS, toJalali } from "@/store/rules/dates";
import { toPersianDigits } from "@/store/rules/digits";

interface AttendanceDayRowProps {
  date: string;
  summary: AttendanceSummary;
  onDelete: () => void;
}

export function AttendanceDayRow({ date, summary, onDelete }: AttendanceDayRowProps) {
  const [, navigate] = useLocation();
  const { total, present, absent, late } = summary;
  const { jm, jd } = toJalali(date);
  return (
    <ListRow
      mark={
        <span className="grid w-12 flex-none justify-items-center leading-tight">
          <b className="font-extrabold text-xl">{toPersianDigits(jd)}</b>
          <span className="text-2xs text-muted-foreground">{JALALI_MONTHS[jm - 1]}</span>
        </span>
      }
      title={
        <span className="flex flex-wrap gap-1">
          {absent + late === 0 && <span className="badge badge-success">همه حاضر</span>}
          {absent > 0 && <span className="badge badge-destructive">{toPersianDigits(absent)} غایب</span>}
          {late > 0 && <span className="badge badge-warning">{toPersianDigits(late)} تأخیر</span>}
        </span>
      }
      detail={`${toPersianDigits(total)} دانش‌آموز ثبت شد`}
      end={
        <>
          <span className="grid justify-items-center px-1 leading-tight">
            <b className="text-success-foreground">{toPersianDigits(present)}</b>
            <span className="text-2xs text-muted-foreground">حاضر</span>
          </span>
          <RowAction
            icon={Pencil}
            label="ویرایش این روز"
            onClick={() => navigate(linkTo("/attendance/today", { date }))}
          />
          <RowAction icon={Trash2} label="حذف این روز" onClick={onDelete} />
        </>
      }
    />
  );
}
