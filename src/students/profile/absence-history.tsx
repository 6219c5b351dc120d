import { Pencil } from "lucide-react";
import { useState } from "react";
import type { AbsenceDetails } from "@/roster/attendance-service";
import { Button } from "@/shell/controls/button";
import { ListRow } from "@/shell/controls/list-row";
import type { Attendance } from "@/store/core/records";
import { formatDateShort } from "@/store/rules/dates";
import { byNewestDate } from "@/store/rules/text-order";
import { absenceExcusedLabel } from "@/students/attendance/excused-choice-buttons";
import { AbsenceDetailsForm } from "./absence-details-form";

/** Every absence and late arrival, with the place to note down why. */
export function AbsenceHistory({ records }: { records: readonly Attendance[] }) {
  const [openId, setOpenId] = useState<string>();
  const rows = records.filter(({ status }) => status !== "present").sort(byNewestDate);
  return (
    <ul className="card rows">
      {rows.map((row) => (
        <AbsenceRow
          key={row.id}
          row={row}
          isOpen={row.id === openId}
          onToggle={() => setOpenId(row.id === openId ? undefined : row.id)}
          onSaved={() => setOpenId(undefined)}
        />
      ))}
    </ul>
  );
}

interface AbsenceRowProps {
  row: Attendance;
  isOpen: boolean;
  onToggle: () => void;
  onSaved: () => void;
}

function AbsenceRow({ row, isOpen, onToggle, onSaved }: AbsenceRowProps) {
  /** Outlives a fold of the row. */
  const [edited, setEdited] = useState<AbsenceDetails>();
  const [opened, setOpened] = useState<AbsenceDetails>(row);
  const isAbsence = row.status === "absent";
  const description = row.description?.trim();
  const canOpen = isAbsence || Boolean(description);
  const title = (
    <>
      {isAbsence ? "غایب" : "تأخیر"}
      {row.excused !== undefined && (
        <span className="font-normal text-muted-foreground"> — {absenceExcusedLabel(row.excused)}</span>
      )}
    </>
  );
  return (
    <ListRow
      title={title}
      detail={formatDateShort(row.date)}
      {...(canOpen
        ? { isOpen, onClick: onToggle }
        : { end: <span className="text-muted-foreground text-xs">بدون علت</span> })}
    >
      {canOpen && (
        <div className="grid gap-3">
          {description && (
            <p className="wrap-anywhere whitespace-pre-line text-sm">
              <span className="text-muted-foreground">علت غیبت:</span> {description}
            </p>
          )}
          {isAbsence &&
            (edited ? (
              <AbsenceDetailsForm
                row={row}
                opened={opened}
                details={edited}
                onChange={setEdited}
                onSaved={() => {
                  setEdited(undefined);
                  onSaved();
                }}
                onCancel={() => setEdited(undefined)}
              />
            ) : (
              <Button
                variant="quiet"
                size="sm"
                className="justify-self-start"
                onClick={() => {
                  setOpened(row);
                  setEdited(row);
                }}
              >
                <Pencil aria-hidden />
                {row.excused !== undefined || description ? "ویرایش" : "ثبت علت"}
              </Button>
            ))}
        </div>
      )}
    </ListRow>
  );
}
