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
import { marksCopy } from "./marks-copy";
import { type AttendanceMark, applyMark, isStoredIn, saveMarks } from "./save-marks";

export interface AttendanceDaySnapshot {
  /** In the order of the roster. */
  states: readonly AttendanceRowState[];
  summary: AttendanceSummary;
  /** A new day is stored as a whole, in an existing one every change at once. */
  sessionMode: "new" | "existing";
  hasUnsavedMarks: boolean;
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

/** Days with marks that aren't stored yet, by classroom and date. They outlive every screen. */
const keptDays = new Map<string, AttendanceDay>();

/** The last mark or day of this page couldn't be stored, on whichever visit. */
let hasWriteFailed = false;

export function findKeptDay(classroomId: string | undefined, date: string): AttendanceDay | undefined {
  return keptDays.get(`${classroomId} ${date}`);
}

/** Who is marked absent today without being stored yet: on this page, before a reload or in another tab. */
export async function findMarkedAbsent(classroomId: string): Promise<ReadonlySet<string>> {
  const today = getTodayString();
  const states = findKeptDay(classroomId, today)?.getSnapshot().states ?? [];
  const absent = new Set(states.filter(({ status }) => status === "absent").map(({ student }) => student.id));
  const isStored = await attendanceService.hasSessionForToday(classroomId);
  for (const [studentId, { status }] of marksCopy.read(`${classroomId} ${today}`, isStored)) {
    if (status === "absent") absent.add(studentId);
  }
  return absent;
}

/**
 * One day of the classroom that is active at the start, whichever is active later: the stored rows, live, and over
 * them the marks that aren't stored yet. It reads the database while somebody listens; the marks outlast that.
 */
export function createAttendanceDay(date: string): AttendanceDay {
  const marks = new Map<string, AttendanceMark>();
  /** The students whose mark another page has made. */
  const takenOver = new Set<string>();
  /** The students who have had a mark here, also if it was taken back: another page may make it again. */
  const known = new Set<string>();
  const lastWrites = new Map<string, Promise<void>>();
  const listeners = new Set<() => void>();
  let classroomId: string | undefined;
  /** Null until they are read. */
  let students: readonly Student[] | null = null;
  let rows: readonly Attendance[] | null = null;
  /** The marks wait for the teacher to save the day, though rows of another device may have come meanwhile. */
  let isDraft = false;
  let isSaving = false;
  let hasSaveFailed = false;
  let stopFollowing: (() => void) | undefined;

  const work: KeptWork = {
    isOf: (id) => id === classroomId,
    label() {
      if (date === getTodayString()) return "حضور و غیاب ثبت‌نشده";
      return `حضور و غیاب ثبت‌نشده‌ی ${weekdayName(parseDateLocal(date))} ${gregorianToShamsiDayMonth(date)}`;
    },
    forget() {
      for (const studentId of marks.keys()) marksCopy.change(keyOfDay(), studentId, undefined);
      marks.clear();
      takenOver.clear();
      known.clear();
      hasSaveFailed = false;
      setDraft(false);
      publish();
    },
  };

  // Apart from each other, so that a tap doesn't read the students again.
  const roster = liveOfClassroom((id) => repositories.student.getByClassroomId(id));
  const marked = liveOfClassroom((id) => repositories.attendance.getByDate(id, date));
  roster.subscribe(() => {
    students = roster.getSnapshot().data ?? students;
    publish();
  });
  marked.subscribe(() => {
    const isFirst = !rows;
    rows = marked.getSnapshot().data ?? rows;
    if (isFirst && rows) takeUpMarks();
    if (rows?.length && isDraft && !isSaving) leaveStored();
    publish();
  });

  function keyOfDay(): string {
    return `${classroomId} ${date}`;
  }

  /** Those of a page that ended before she had saved the day. In one that was saved since, only a reloaded tab's wait. */
  function takeUpMarks(): void {
    const isStored = !!rows?.length;
    const own = new Map(marksCopy.read(keyOfDay(), true));
    if (isStored) marksCopy.remove(keyOfDay());
    for (const [studentId, copy] of marksCopy.read(keyOfDay(), isStored)) {
      if (!isStored && copy.status === "present") continue;
      marks.set(studentId, copy);
      known.add(studentId);
      if (!own.has(studentId)) takenOver.add(studentId);
    }
    setDraft(marks.size > 0);
  }

  /** Another page has saved the day: with its own marks as it had them last, and with those of this one that it knew. */
  function leaveStored(): void {
    const stored = [...marks].filter(([studentId, mark]) => {
      const row = rowOf(studentId);
      return takenOver.has(studentId) || (row && isStoredIn(row, mark));
    });
    if (!stored.length) return;
    for (const [studentId] of stored) marks.delete(studentId);
    takenOver.clear();
    setDraft(marks.size > 0);
  }

  /** Another page has since changed a mark that was made here: that is her later word. */
  function followOtherPage(copies: readonly [studentId: string, mark: AttendanceMark][]): void {
    // What is being written into a stored day is no draft.
    if (!isNew()) return;
    for (const [studentId, copy] of copies) {
      const own = marks.get(studentId);
      if (!known.has(studentId) || JSON.stringify(own) === JSON.stringify(copy)) continue;
      if (!own && (copy.status === "present" || rows?.length)) continue;
      marks.set(studentId, copy);
      takenOver.add(studentId);
      // It was taken back, or the other page has saved the day by now. A day that is just being saved needs it.
      if (!isSaving && (copy.status === "present" || rows?.length)) marks.delete(studentId);
    }
    setDraft(marks.size > 0);
    publish();
  }

  function liveOfClassroom<Row>(read: (classroomId: string) => Promise<Row[]>) {
    return createLiveQueryStore<readonly Row[] | null>({
      fetch: async () => {
        // Both may ask at once: the first answer holds for the day.
        const activeId = await getActiveClassroomId();
        classroomId ??= activeId;
        return classroomId === undefined ? null : read(classroomId);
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
      hasUnsavedMarks: isDraft,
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
    return isDraft || !rows?.length;
  }

  function mark(studentId: string, next: AttendanceMark): void {
    if (!isNew()) {
      write(studentId, next);
      return;
    }
    marks.set(studentId, next);
    known.add(studentId);
    takenOver.delete(studentId);
    marksCopy.change(keyOfDay(), studentId, next);
    // What a new day holds anyway is no mark, unless the day is just being saved with another one.
    if (next.status === "present" && !isSaving && !rowOf(studentId)) marks.delete(studentId);
    setDraft(marks.size > 0);
    publish();
  }

  function setDraft(on: boolean): void {
    isDraft = on;
    if (on) keptDays.set(keyOfDay(), day);
    else if (keptDays.get(keyOfDay()) === day) keptDays.delete(keyOfDay());
    if (on) keepWork(work);
    else releaseWork(work);
    followWhileNeeded();
    marksCopy.keepForTab(keyOfDay(), on ? [...marks].filter(([studentId]) => !takenOver.has(studentId)) : []);
  }

  /** A day that nobody sees and that has no marks must not take the place of the one that she opens next. */
  function followWhileNeeded(): void {
    if (rows && (isDraft || listeners.size > 0)) {
      stopFollowing ??= marksCopy.onOtherTab(keyOfDay(), followOtherPage);
    } else {
      stopFollowing?.();
      stopFollowing = undefined;
    }
  }

  /** Shows the mark at once and stores it after the student's earlier ones. */
  function write(studentId: string, next: AttendanceMark): void {
    marks.set(studentId, next);
    // The database begins before the mark is drawn, and works meanwhile.
    const earlier = lastWrites.get(studentId);
    const written = earlier ? earlier.then(() => store(studentId, next)) : store(studentId, next);
    lastWrites.set(studentId, written);
    void written.then(() => {
      if (lastWrites.get(studentId) === written) lastWrites.delete(studentId);
    });
    publish();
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
    if (marks.get(studentId) === next) marks.delete(studentId);
    publish();
  }

  function rowOf(studentId: string): Attendance | undefined {
    return rows?.find((row) => row.studentId === studentId);
  }

  async function save(studentIds: readonly string[], sent: ReadonlyMap<string, AttendanceMark>) {
    return classroomId === undefined ? [] : saveMarks({ classroomId, date }, studentIds, sent);
  }

  /** The live rows follow in a moment; until then nothing may fall back to what was there before. */
  function keep(saved: readonly Attendance[]): void {
    const ids = new Set(saved.map((row) => row.id));
    rows = [...(rows ?? []).filter((row) => !ids.has(row.id)), ...saved];
  }

  /** The day is stored; what the teacher has marked meanwhile follows at once. */
  function settle(saved: readonly Attendance[], sent: ReadonlyMap<string, AttendanceMark>): void {
    keep(saved);
    takenOver.clear();
    marksCopy.remove(keyOfDay());
    setDraft(false);
    for (const [studentId, next] of [...marks]) {
      if (sent.get(studentId) === next) marks.delete(studentId);
      else write(studentId, next);
    }
  }

  const day: AttendanceDay = {
    subscribe(listener) {
      if (listeners.size === 0) for (const live of [roster, marked]) void live.hydrate();
      listeners.add(listener);
      followWhileNeeded();
      return () => {
        listeners.delete(listener);
        followWhileNeeded();
        if (listeners.size === 0) for (const live of [roster, marked]) live.release();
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
      const sent = new Map(marks);
      const studentIds = students.map((student) => student.id);
      const saved = await save(studentIds, sent).catch(() => undefined);
      isSaving = false;
      hasSaveFailed = !saved;
      hasWriteFailed = !saved;
      if (saved) settle(saved, sent);
      publish();
      if (saved) onDone?.();
    },
  };
  return day;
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
