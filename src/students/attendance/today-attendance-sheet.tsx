import { type Ref, useCallback, useRef, useState } from "react";
import { NoStudentsState } from "@/roster/no-students-state";
import { useSheetClose } from "@/shell/controls/back-button";
import {
  Sheet,
  SheetContent,
  SheetDescription,
  SheetFooter,
  SheetHeader,
  SheetTitle,
} from "@/shell/controls/sheet";
import { useToday } from "@/shell/use-today";
import { formatDateFull } from "@/store/rules/dates";
import { AttendanceCounts } from "./attendance-counts";
import type { AttendanceDay } from "./attendance-day";
import { AttendanceFooter } from "./attendance-footer";
import { AttendanceList } from "./attendance-list";
import { StudentAbsenceSheet } from "./student-absence-sheet";
import { useAttendanceDay, useMarks } from "./use-today-attendance";

interface TodayAttendanceSheetProps {
  open: boolean;
  onClose: () => void;
  /** Asks to be shown again after the sheet for an absence's reason, which takes its place. */
  onOpen: () => void;
}

/** Today's attendance over the home page. */
export function TodayAttendanceSheet({ open, onClose, onOpen }: TodayAttendanceSheetProps) {
  const [absentee, setAbsentee] = useState<string>();
  const today = useToday(absentee !== undefined);
  const day = useAttendanceDay(today);
  useSheetClose(open, onClose);
  const list = useRef<HTMLUListElement>(null);
  const heldPlace = useRef(0);
  /** After a reason the list comes back where she was in it. */
  const showList = useCallback((element: HTMLUListElement | null) => {
    list.current = element;
    if (!element) return;
    element.scrollTop = heldPlace.current;
    heldPlace.current = 0;
  }, []);
  // The same function for all taps, so that each draws only its own row.
  const askForReason = useCallback(
    (studentId: string) => {
      heldPlace.current = list.current?.scrollTop ?? 0;
      setAbsentee(studentId);
      onClose();
    },
    [onClose],
  );

  return (
    <>
      <Sheet open={open} onOpenChange={(isOpen) => isOpen || onClose()}>
        <SheetContent side="bottom">
          <SheetHeader>
            <SheetTitle>حضور و غیاب امروز</SheetTitle>
            <SheetDescription>{formatDateFull(today)}</SheetDescription>
          </SheetHeader>
          <Register day={day} listRef={showList} onOpenAbsence={askForReason} onSaved={onClose} />
        </SheetContent>
      </Sheet>
      <StudentAbsenceSheet
        day={day}
        studentId={absentee}
        onClose={() => {
          setAbsentee(undefined);
          onOpen();
        }}
      />
    </>
  );
}

interface RegisterProps {
  day: AttendanceDay;
  listRef: Ref<HTMLUListElement>;
  onOpenAbsence: (studentId: string) => void;
  onSaved: () => void;
}

function Register({ day, listRef, onOpenAbsence, onSaved }: RegisterProps) {
  const attendance = useMarks(day);
  const { summary, isLoading, error } = attendance;
  const { total, ...counts } = summary;
  return (
    <>
      {total > 0 && (
        <div className="flex-none border-line border-b py-2">
          <AttendanceCounts summary={counts} />
        </div>
      )}
      {isLoading ? (
        <div className="grid gap-2 p-4">
          {[1, 2, 3, 4, 5, 6].map((row) => (
            <div key={row} className="skeleton h-12" />
          ))}
        </div>
      ) : total > 0 ? (
        <AttendanceList
          ref={listRef}
          attendance={attendance}
          onOpenAbsence={onOpenAbsence}
          className="max-h-[50vh] overflow-y-auto overscroll-contain"
        />
      ) : (
        !error && <NoStudentsState purpose="ثبت حضور و غیاب" />
      )}
      {error && (
        <p role="alert" className="p-4 text-center font-medium text-destructive-foreground text-sm">
          {error}
        </p>
      )}
      {total > 0 && (
        <SheetFooter className="pt-2">
          <AttendanceFooter {...attendance} onSave={() => void attendance.saveSession(onSaved)} />
        </SheetFooter>
      )}
    </>
  );
}
