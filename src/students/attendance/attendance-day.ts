import {
  type AbsenceDetails,
  type AttendanceRowState,
  type AttendanceSummary,
  attendanceService,
} from "@/roster/attendance-service";
import { getActiveClassroomId } from "@/shell/classroom/active-classroom";
import { createLiveQueryStore } from "@/store/core/live-query-store";
import type { Attendance, Student } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { type AttendanceMark, applyMark, type Day, isStoredIn, type Marks, saveMarks } from "./save-marks";
import { unsavedMarks } from "./unsaved-marks";

export interface AttendanceDaySnapshot {
  /** In the order of the roster. */
  states: readonly AttendanceRowState[];
  summary: AttendanceSummary;
  /** A new day is stored as a whole, in an existing one every change at once. */
  sessionMode: "new" | "existing";
  isLoading: boolean;
  isSaving: boolean;
  /** The last change of a stored day couldn't be stored. */
  hasWriteFailed: boolean;
  error: string | null;
}

export interface AttendanceDay {
  subscribe(listener: () => void): () => void;
  getSnapshot(): AttendanceDaySnapshot;
  toggleStatus(studentId: string): void;
  updateAbsence(studentId: string, details: AbsenceDetails): void;
  saveSession(onDone?: () => void): Promise<void>;
}

/** The last mark or day of this page couldn't be stored, on whichever visit. */
let hasWriteFailed = false;

/**
 * One day of the classroom that is active at the start, whichever is active later: the stored rows, live, and over
 * them the marks that aren't stored yet. It reads the database while somebody listens.
 */
export function createAttendanceDay(date: string): AttendanceDay {
  /** Marks on their way into the stored day. */
  const writing = new Map<string, AttendanceMark>();
  const lastWrites = new Map<string, Promise<void>>();
  const listeners = new Set<() => void>();
  let day: Day | undefined;
  /** Null until they are read. */
  let students: readonly Student[] | null = null;
  let rows: readonly Attendance[] | null = null;
  let isSaving = false;
  let hasSaveFailed = false;

  // Apart from each other, so that a tap doesn't read the students again.
  const roster = liveOfClassroom((id) => repositories.student.getByClassroomId(id));
  const marked = liveOfClassroom((id) => repositories.attendance.getByDate(id, date));
  roster.subscribe(() => {
    students = roster.getSnapshot().data ?? students;
    publish();
  });
  marked.subscribe(() => {
    rows = marked.getSnapshot().data ?? rows;
    // A mark goes when a row comes that holds it, not when the mark comes: its own tab may know newer rows than this one.
    if (rows) keepUnsaved(withoutStored(unsaved()));
    publish();
  });

  /** The marks that wait for the teacher to save the day, though rows of another device may have come meanwhile. */
  function unsaved(): Marks {
    return day ? unsavedMarks.read(day) : new Map();
  }

  function keepUnsaved(marks: Marks): void {
    if (day) unsavedMarks.write(day, marks);
  }

  /** What the day holds anyway needs no saving, unless the day is just being saved with something else. */
  function withoutStored(marks: Marks): Marks {
    if (isSaving) return marks;
    return new Map(
      [...marks].filter(([studentId, mark]) => !isStoredIn(rowOf(studentId) ?? { status: "present" }, mark)),
    );
  }

  /** Another tab has marked somebody or saved the day, and may have ended before the live queries of this one heard of it. */
  async function followOtherTab(): Promise<void> {
    await marked.refresh();
    // What waits there is asked about here too.
    keepUnsaved(unsaved());
    publish();
  }

  function liveOfClassroom<Row>(read: (classroomId: string) => Promise<Row[]>) {
    return createLiveQueryStore<readonly Row[] | null>({
      fetch: async () => {
        // Both may ask at once: the first answer holds for the day.
        const activeId = await getActiveClassroomId();
        day ??= activeId === undefined ? undefined : { classroomId: activeId, date };
        return day ? read(day.classroomId) : null;
      },
      fallback: null,
      fingerprint: JSON.stringify,
      errorMessage: "خطا در بارگذاری اطلاعات حضور و غیاب",
    });
  }

  let snapshot = compose([]);

  function publish(): void {
    const next = compose(snapshot.states);
    // A stored mark shows already, and so does what the live query then brings.
    if (isSameDay(next, snapshot)) return;
    snapshot = next;
    for (const listener of listeners) listener();
  }

  function compose(shown: readonly AttendanceRowState[]): AttendanceDaySnapshot {
    const rowsByStudent = new Map(rows?.map((row) => [row.studentId, row]));
    const marks = new Map([...unsaved(), ...writing]);
    const states = ((rows && students) ?? []).map((student, place) => {
      const state = stateOf(student, rowsByStudent.get(student.id), marks.get(student.id));
      const before = shown[place];
      // The same object where nothing has changed: only the tapped line is drawn again.
      return before && isEqual(before, state) ? before : state;
    });
    return {
      states,
      summary: attendanceService.getSummary(states),
      sessionMode: isNew() ? "new" : "existing",
      isLoading: isLoading(),
      isSaving,
      hasWriteFailed,
      error: errorText(),
    };
  }

  function errorText(): string | null {
    if (hasSaveFailed && isNew()) return "خطا در ذخیره حضور و غیاب";
    const error = roster.getSnapshot().error ?? marked.getSnapshot().error;
    return error ?? ((rows && students) || isLoading() ? null : "کلاس فعال یافت نشد");
  }

  function isLoading(): boolean {
    return (!students && roster.getSnapshot().isLoading) || (!rows && marked.getSnapshot().isLoading);
  }

  function isNew(): boolean {
    return !rows?.length || unsaved().size > 0;
  }

  function mark(studentId: string, next: AttendanceMark): void {
    if (isNew()) keepUnsaved(withoutStored(new Map(unsaved()).set(studentId, next)));
    else write(studentId, next);
    // Drawn last: the database works meanwhile.
    publish();
  }

  /** Stores the mark after the student's earlier ones. */
  function write(studentId: string, next: AttendanceMark): void {
    writing.set(studentId, next);
    const earlier = lastWrites.get(studentId);
    const written = earlier ? earlier.then(() => store(studentId, next)) : store(studentId, next);
    lastWrites.set(studentId, written);
    void written.then(() => {
      if (lastWrites.get(studentId) === written) lastWrites.delete(studentId);
    });
  }

  async function store(studentId: string, next: AttendanceMark): Promise<void> {
    try {
      const row = rowOf(studentId);
      keep(row ? [await applyMark(row, next)] : await save([studentId], new Map([[studentId, next]])));
      hasWriteFailed = false;
    } catch {
      // The student shows as stored again; the write guards explain their refusals themselves.
      hasWriteFailed = true;
    }
    if (writing.get(studentId) === next) writing.delete(studentId);
    publish();
  }

  function rowOf(studentId: string): Attendance | undefined {
    return rows?.find((row) => row.studentId === studentId);
  }

  async function save(studentIds: readonly string[], marks: Marks) {
    return day ? saveMarks(day, studentIds, marks) : [];
  }

  /** The live rows follow in a moment; until then nothing may fall back to what was there before. */
  function keep(saved: readonly Attendance[]): void {
    const ids = new Set(saved.map((row) => row.id));
    rows = [...(rows ?? []).filter((row) => !ids.has(row.id)), ...saved];
  }

  /** The day is stored. What the teacher has marked meanwhile follows at once, but not for a student who has been deleted. */
  function settle(saved: readonly Attendance[]): void {
    keep(saved);
    const later = withoutStored(unsaved());
    keepUnsaved(new Map());
    for (const { id } of students ?? []) {
      const mark = later.get(id);
      if (mark) write(id, mark);
    }
  }

  return {
    subscribe(listener) {
      if (listeners.size === 0) {
        for (const live of [roster, marked]) void live.hydrate();
        window.addEventListener("storage", followOtherTab);
      }
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
        if (listeners.size > 0) return;
        for (const live of [roster, marked]) live.release();
        window.removeEventListener("storage", followOtherTab);
      };
    },

    getSnapshot: () => snapshot,

    toggleStatus(studentId) {
      const state = snapshot.states.find(({ student }) => student.id === studentId);
      if (state) mark(studentId, { status: attendanceService.getNextStatus(state.status) });
    },

    updateAbsence(studentId, { excused, description }) {
      const state = snapshot.states.find(({ student }) => student.id === studentId);
      if (state) mark(studentId, { status: state.status, details: { excused, description } });
    },

    async saveSession(onDone) {
      if (!students || !rows || !isNew() || isSaving) return;
      isSaving = true;
      hasSaveFailed = false;
      publish();
      const studentIds = students.map((student) => student.id);
      const saved = await save(studentIds, unsaved()).catch(() => undefined);
      isSaving = false;
      hasSaveFailed = !saved;
      hasWriteFailed = !saved;
      if (saved) settle(saved);
      publish();
      if (saved) onDone?.();
    },
  };
}

function isSameDay(next: AttendanceDaySnapshot, shown: AttendanceDaySnapshot): boolean {
  const areSameStates =
    next.states.length === shown.states.length &&
    next.states.every((state, place) => state === shown.states[place]);
  const { states, summary, ...facts } = next;
  return areSameStates && isEqual(facts, shown);
}

function isEqual(next: object, shown: object): boolean {
  return Object.entries(next).every(([name, fact]) => Reflect.get(shown, name) === fact);
}

function stateOf(
  student: Student,
  row: Attendance | undefined,
  mark: AttendanceMark | undefined,
): AttendanceRowState {
  const status = mark?.status ?? row?.status ?? "present";
  const { excused, description } = (status === "absent" && (mark?.details ?? row)) || {};
  return { student, status, excused, description, existingAttendanceId: row?.id };
}
