import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { formatDateFull } from "@/store/rules/dates";
import type { StudentAttendanceStat } from "./students-page-data";

interface AbsencesSheetProps {
  open: boolean;
  onClose: () => void;
  studentName: string;
  stat: StudentAttendanceStat | undefined;
}

export function AbsencesSheet({ open, onClose, studentName, stat }: AbsencesSheetProps) {
  return (
    <ResponsiveSheet open={open} onClose={onClose} title={`غیبت‌های ${studentName}`}>
      {stat?.absences.length ? (
        <ul className="rows">
          {stat.absences.map(({ id, date, excused, description }) => (
            <li key={id} className="grid gap-0.5 py-3">
              <div className="flex flex-wrap items-center justify-between gap-x-3 gap-y-1">
                <span className="font-semibold">{formatDateFull(date)}</span>
                <ExcusedBadge excused={excused} />
              </div>
              {description?.trim() && (
                <p className="wrap-anywhere text-muted-foreground text-sm">علت: {description}</p>
              )}
            </li>
          ))}
        </ul>
      ) : (
        <p className="py-6 text-center text-muted-foreground">غیبتی ثبت نشده است</p>
      )}
    </ResponsiveSheet>
  );
}

function ExcusedBadge({ excused }: { excused: boolean | undefined }) {
  if (excused === undefined) return <span className="badge bg-muted text-muted-foreground">بدون ثبت</span>;
  return excused ? (
    <span className="badge badge-success">موجه</span>
  ) : (
    <span className="badge bg-destructive-tint text-destructive-foreground">غیرموجه</span>
  );
}
