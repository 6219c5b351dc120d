import { ListChecks, Plus, UserSearch } from "lucide-react";
import { useCallback, useMemo, useState } from "react";
import { Link } from "wouter";
import { NoStudentsState } from "@/roster/no-students-state";
import { linkTo } from "@/shell/addresses";
import { ActiveClassroomChip } from "@/shell/classroom/active-classroom-chip";
import { useActiveClassroom } from "@/shell/classroom/use-active-classroom";
import { BottomSheetSelect } from "@/shell/controls/bottom-sheet-select";
import { Button } from "@/shell/controls/button";
import { EmptyState } from "@/shell/controls/empty-state";
import { ErrorBanner } from "@/shell/controls/error-banner";
import { PageHeader } from "@/shell/controls/page-header";
import { SearchField } from "@/shell/controls/search-field";
import { SelectionBar } from "@/shell/controls/selection-bar";
import { useLiveStore } from "@/shell/use-live-store";
import { useToday } from "@/shell/use-today";
import type { Student } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import { fullNameOf } from "@/store/rules/student-names";
import { toExportRow } from "@/students/csv/student-csv-file";
import { StudentListSheet } from "@/students/csv/student-list-sheet";
import { AbsencesSheet } from "./absences-sheet";
import { BulkDeleteDialog } from "./bulk-delete-dialog";
import { StudentList } from "./student-list";
import { STUDENT_SORT_OPTIONS, type StudentSortKey, sortStudents, statModeOf } from "./student-order";
import {
  attendanceStatsStore,
  NO_STATS,
  type StudentsPageData,
  studentsPageStore,
} from "./students-page-data";
import { useSelection } from "./use-selection";
import { useStudentSearch } from "./use-student-search";

const TITLE = "دانش‌آموزان";

/** The active classroom's students. */
export function StudentsPage() {
  const today = useToday();
  // What was not overdue yesterday may be so this morning.
  const { data, isLoading, error } = useLiveStore(studentsPageStore, today);

  if (isLoading || error) {
    return (
      <div className="page">
        <PageHeader title={TITLE} />
        {error ? (
          <p role="alert" className="py-8 text-center font-medium text-destructive-foreground">
            {error}
          </p>
        ) : (
          [1, 2, 3, 4, 5, 6].map((row) => <div key={row} className="skeleton h-16" />)
        )}
      </div>
    );
  }
  return <LoadedPage data={data} today={today} />;
}

function LoadedPage({ data, today }: StudentsProps) {
  const { students } = data;
  const { classroom, canSwitch } = useActiveClassroom();
  const [isFileOpen, setFileOpen] = useState(false);
  const className = classroom?.name ?? "";
  const exportRows = useMemo(
    () => students.map((student) => toExportRow(student, className)),
    [students, className],
  );
  return (
    <div className="page">
      <PageHeader
        title={`${TITLE} (${students.length})`}
        action={
          <>
            <Button
              variant="ghost"
              size="icon"
              aria-label="فهرست دانش‌آموزان"
              aria-haspopup="dialog"
              onClick={() => setFileOpen(true)}
            >
              <ListChecks />
            </Button>
            <Button asChild variant="ghost" size="icon">
              <Link href={linkTo("/students/new")} aria-label="افزودن دانش‌آموز">
                <Plus />
              </Link>
            </Button>
          </>
        }
      />
      {classroom && canSwitch && (
        <div>
          <ActiveClassroomChip title={className} />
        </div>
      )}
      {students.length > 0 ? (
        <Students data={data} today={today} />
      ) : (
        <NoStudentsState cta={{ label: "افزودن اولین دانش‌آموز", href: linkTo("/students/new") }} />
      )}
      <StudentListSheet
        open={isFileOpen}
        onOpenChange={setFileOpen}
        rows={exportRows}
        existing={students}
        classroomId={classroom?.id ?? ""}
        className={className}
      />
    </div>
  );
}

interface StudentsProps {
  data: StudentsPageData;
  today: string;
}

function Students({ data: { students, contextMap }, today }: StudentsProps) {
  const { data: stats, error: statsError } = useLiveStore(attendanceStatsStore);
  const { classroom } = useActiveClassroom();
  const { query, setQuery, filtered, hasQuery } = useStudentSearch(students);
  const [sortKey, setSortKey] = useState<StudentSortKey>("lastName");
  const statMode = statModeOf(sortKey);
  const isByAttendance = statMode === "absent" || statMode === "present";
  // They come after the names, and must not draw the rows once more where no row shows them.
  const shownStats = isByAttendance ? stats : NO_STATS;
  const shown = useMemo(() => sortStudents(filtered, sortKey, shownStats), [filtered, sortKey, shownStats]);
  const selection = useSelection(students);
  const isAllSelected = shown.length > 0 && shown.every(({ id }) => selection.ids.has(id));
  const notice = selection.message ?? (isByAttendance && statsError);
  const [absentee, setAbsentee] = useState<{ student: Student; isOpen: boolean }>();
  const openAbsences = useCallback((student: Student) => setAbsentee({ student, isOpen: true }), []);

  return (
    <>
      {/* The longest order has room in one line: a second one would push the list down. */}
      <div className="grid grid-cols-[minmax(0,4fr)_minmax(0,5fr)] gap-2 lg:grid-cols-2">
        <SearchField label="جستجو" clearLabel="پاک کردن جستجو" value={query} onChange={setQuery} />
        <div className="grid [&>button]:gap-1 [&>button]:px-3 [&>button]:text-sm">
          <BottomSheetSelect
            title="چینش بر اساس"
            placeholder="چینش"
            options={STUDENT_SORT_OPTIONS}
            value={sortKey}
            onChange={setSortKey}
          />
        </div>
      </div>
      {notice && <ErrorBanner>{notice}</ErrorBanner>}
      {hasQuery && shown.length === 0 ? (
        <EmptyState
          icon={UserSearch}
          tone="sky"
          title="دانش‌آموزی با این نام یافت نشد"
          description="نوشته‌ات را کوتاه‌تر کن یا نام دیگری را امتحان کن"
        />
      ) : (
        <StudentList
          students={shown}
          classroom={classroom}
          contextMap={contextMap}
          statsMap={shownStats}
          statMode={statMode}
          today={today}
          selectMode={selection.isOn}
          selectedIds={selection.ids}
          onOpenAbsences={openAbsences}
          onToggleSelect={selection.toggle}
          onStartSelection={selection.start}
        />
      )}
      {selection.isOn && (
        <SelectionBar
          label="انتخاب برای حذف"
          summary={`${toPersianDigits(selection.selected.length)} نفر انتخاب شده`}
          isAllSelected={isAllSelected}
          isEmpty={shown.length === 0}
          onToggleAll={() => selection.toggleAll(shown, isAllSelected)}
          onStop={selection.stop}
        >
          <Button
            variant="destructive"
            disabled={selection.selected.length === 0 || selection.isDeleting}
            onClick={selection.ask}
          >
            حذف
          </Button>
        </SelectionBar>
      )}
      <BulkDeleteDialog
        open={selection.isAsking}
        students={selection.selected}
        isLoading={selection.isDeleting}
        onConfirm={() => void selection.deleteAll()}
        onClose={selection.cancel}
      />
      <AbsencesSheet
        open={absentee?.isOpen ?? false}
        onClose={() => setAbsentee((last) => last && { ...last, isOpen: false })}
        studentName={absentee ? fullNameOf(absentee.student) : ""}
        stat={absentee && stats.get(absentee.student.id)}
      />
    </>
  );
}
