import { ListRow } from "@/shell/controls/list-row";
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
        <ul className="rows -mx-4">
          {stat.absences.map(({ id, date, excused, description }) => (
            <ListRow
              key={id}
              title={formatDateFull(date)}
              detail={description?.trim() && `علت: ${description}`}
              end={<ExcusedBadge excused={excused} />}
            />
          ))}
        </ul>
      ) : (
        <p className="py-6 text-center text-muted-foreground">غیبتی ثبت نشده است</p>
      )}
    </ResponsiveSheet>
  );
}

function ExcusedBadge({ excused }: { excused: boolean | undefined }) {
  if (excused === undefined) return <span className="badge">بدون ثبت</span>;
  return excused ? (
    <span className="badge badge-success">موجه</span>
  ) : (
    <span className="badge badge-destructive">غیرموجه</span>
  );
}
