import {
  type AbsenceDetails,
  type AttendanceRowState,
  type AttendanceSummary,
  attendanceService,
} from "@/roster/attendance-service";
import { getActiveClassroomId } from "@/shell/classroom/active-classroom";
import { type KeptWork, keepWork, releaseWork } from "@/shell/classroom/unfinished-work";
import { createLiveQueryStore } from "@/store/core/live-query-store";
import type { Attendance, Student } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { getTodayString, gregorianToShamsiDayMonth, parseDateLocal, weekdayName } from "@/store/rules/dates";
import { type AttendanceMark, applyMark, saveMarks } from "./save-marks";

export interface AttendanceDaySnapshot {
  /** In the order of the roster. */
  states: readonly AttendanceRowState[];
  summary: AttendanceSummary;
  /** A new day is stored as a whole, in an existing one every change at once. */
  sessionMode: "new" | "existing";
  hasUnsavedMarks: boolean;
  isLoading: boolean;
  isSaving: boolean;
  error: string | null;
}

export interface AttendanceDay {
  subscribe(listener: () => void): () => void;
  getSnapshot(): AttendanceDaySnapshot;
  toggleStatus(studentId: string): void;
  updateAbsence(studentId: string, details: AbsenceDetails): void;
  saveSession(onDone?: () => void): Promise<void>;
}

interface StoredDay {
  classroomId: string;
  students: readonly Student[];
  rows: readonly Attendance[];
}

/** Days with marks that aren't stored yet, by classroom and date. They outlive every screen. */
const keptDays = new Map<string, AttendanceDay>();

export function findKeptDay(classroomId: string | undefined, date: string): AttendanceDay | undefined {
  return keptDays.get(`${classroomId} ${date}`);
}

/** Who is absent today as far as the teacher has marked it, stored or not. */
export function isMarkedAbsent({ id, classroomId }: Student): boolean {
  const states = findKeptDay(classroomId, getTodayString())?.getSnapshot().states;
  return states?.some(({ student, status }) => student.id === id && status === "absent") ?? false;
}

/**
 * One day of the classroom that is active at the start, whichever is active later: the stored rows, live, and over
 * them the marks that aren't stored yet. It reads the database while somebody listens; the marks outlast that.
 */
export function createAttendanceDay(date: string): AttendanceDay {
  const marks = new Map<string, AttendanceMark>();
  const lastWrites = new Map<string, Promise<void>>();
  const listeners = new Set<() => void>();
  let classroomId: string | undefined;
  let stored: StoredDay | null = null;
  /** The marks wait for the teacher to save the day, though rows of another device may have come meanwhile. */
  let isDraft = false;
  let isSaving = false;
  let hasSaveFailed = false;

  const work: KeptWork = {
    isOf: (id) => id === classroomId,
    label() {
      if (date === getTodayString()) return "حضور و غیاب ثبت‌نشده";
      return `حضور و غیاب ثبت‌نشده‌ی ${weekdayName(parseDateLocal(date))} ${gregorianToShamsiDayMonth(date)}`;
    },
    forget() {
      marks.clear();
      hasSaveFailed = false;
      setDraft(false);
      publish();
    },
  };

  const live = createLiveQueryStore<StoredDay | null>({
    fetch: async () => {
      classroomId ??= await getActiveClassroomId();
      if (classroomId === undefined) return null;
      const [students, rows] = await Promise.all([
        repositories.student.getByClassroomId(classroomId),
        repositories.attendance.getByDate(classroomId, date),
      ]);
      return { classroomId, students, rows };
    },
    fallback: null,
    fingerprint: JSON.stringify,
    errorMessage: "خطا در بارگذاری اطلاعات حضور و غیاب",
  });
  live.subscribe(() => {
    stored = live.getSnapshot().data ?? stored;
    publish();
  });

  let snapshot = compose([]);

  function publish(): void {
    const next = compose(snapshot.states);
    // A stored mark shows already, and so does what the live query then brings.
    if (isSameDay(next, snapshot)) return;
    snapshot = next;
    for (const listener of listeners) listener();
  }

  function compose(shown: readonly AttendanceRowState[]): AttendanceDaySnapshot {
    const rows = new Map(stored?.rows.map((row) => [row.studentId, row]));
    const states = (stored?.students ?? []).map((student, place) => {
      const state = stateOf(student, rows.get(student.id), marks.get(student.id));
      const before = shown[place];
      // The same object where nothing has changed: only the tapped line is drawn again.
      return before && JSON.stringify(before) === JSON.stringify(state) ? before : state;
    });
    return {
      states,
      summary: attendanceService.getSummary(states),
      sessionMode: isNew() ? "new" : "existing",
      hasUnsavedMarks: isDraft,
      isLoading: !stored && live.getSnapshot().isLoading,
      isSaving,
      error: errorText(),
    };
  }

  function errorText(): string | null {
    if (hasSaveFailed && isNew()) return "خطا در ذخیره حضور و غیاب";
    const { isLoading, error } = live.getSnapshot();
    return error ?? (stored || isLoading ? null : "کلاس فعال یافت نشد");
  }

  function isNew(): boolean {
    return isDraft || !stored?.rows.length;
  }

  function mark(studentId: string, next: AttendanceMark): void {
    if (!isNew()) {
      write(studentId, next);
      return;
    }
    marks.set(studentId, next);
    // What a new day holds anyway is no mark, unless the day is just being saved with another one.
    if (next.status === "present" && !isSaving && !rowOf(studentId)) marks.delete(studentId);
    setDraft(marks.size > 0);
    publish();
  }

  function setDraft(on: boolean): void {
    isDraft = on;
    const key = `${classroomId} ${date}`;
    if (on) keptDays.set(key, day);
    else if (keptDays.get(key) === day) keptDays.delete(key);
    if (on) keepWork(work);
    else releaseWork(work);
  }

  /** Shows the mark at once and stores it after the student's earlier ones. */
  function write(studentId: string, next: AttendanceMark): void {
    marks.set(studentId, next);
    publish();
    const earlier = lastWrites.get(studentId) ?? Promise.resolve();
    lastWrites.set(
      studentId,
      earlier.then(async () => {
        try {
          const row = rowOf(studentId);
          keep(row ? [await applyMark(row, next)] : await save([studentId], new Map([[studentId, next]])));
        } catch {
          // The student shows as stored again; the write guards explain their refusals themselves.
        }
        if (marks.get(studentId) === next) marks.delete(studentId);
        publish();
      }),
    );
  }

  function rowOf(studentId: string): Attendance | undefined {
    return stored?.rows.find((row) => row.studentId === studentId);
  }

  async function save(studentIds: readonly string[], sent: ReadonlyMap<string, AttendanceMark>) {
    return stored ? saveMarks({ classroomId: stored.classroomId, date }, studentIds, sent) : [];
  }

  /** The live rows follow in a moment; until then nothing may fall back to what was there before. */
  function keep(saved: readonly Attendance[]): void {
    if (!stored) return;
    const ids = new Set(saved.map((row) => row.id));
    stored = { ...stored, rows: [...stored.rows.filter((row) => !ids.has(row.id)), ...saved] };
  }

  /** The day is stored; what the teacher has marked meanwhile follows at once. */
  function settle(rows: readonly Attendance[], sent: ReadonlyMap<string, AttendanceMark>): void {
    keep(rows);
    setDraft(false);
    for (const [studentId, next] of [...marks]) {
      if (sent.get(studentId) === next) marks.delete(studentId);
      else write(studentId, next);
    }
  }

  const day: AttendanceDay = {
    subscribe(listener) {
      if (listeners.size === 0) void live.hydrate();
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
        if (listeners.size === 0) live.release();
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
      if (!stored || !isNew() || isSaving) return;
      isSaving = true;
      hasSaveFailed = false;
      publish();
      const sent = new Map(marks);
      const studentIds = stored.students.map((student) => student.id);
      const rows = await save(studentIds, sent).catch(() => undefined);
      isSaving = false;
      hasSaveFailed = !rows;
      if (rows) settle(rows, sent);
      publish();
      if (rows) onDone?.();
    },
  };
  return day;
}

function isSameDay(next: AttendanceDaySnapshot, shown: AttendanceDaySnapshot): boolean {
  const areSameStates =
    next.states.length === shown.states.length &&
    next.states.every((state, place) => state === shown.states[place]);
  const { states, summary, ...facts } = next;
  return areSameStates && Object.entries(facts).every(([name, fact]) => Reflect.get(shown, name) === fact);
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
