import { useEffect, useEffectEvent, useRef, useState } from "react";
import { type BehaviorKind, behaviorService } from "@/roster/behavior-service";
import { getActiveClassroom } from "@/shell/classroom/active-classroom";
import { useLiveQuery } from "@/shell/use-live-query";
import { useMoment } from "@/shell/use-moment";
import type { BehaviorReasonLists, ReasonStage, Student, StudentNote } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { isSecondaryGrade } from "@/store/rules/grades";
import { findMarkedAbsent } from "@/students/attendance/unsaved-marks";
import { behaviorReasonStore, DEFAULT_BEHAVIOR_REASONS } from "./behavior-reasons";

const MARK_MS = 1500;
const UNDO_MS = 8000;

export type Totals = Record<BehaviorKind, number>;

interface SheetData {
  classroomId?: string;
  stage: ReasonStage;
  lists: BehaviorReasonLists;
  roster: Student[];
  /** All points that a student has, by id; a student without any has no entry. */
  totals: ReadonlyMap<string, Totals>;
}

interface GivenPoints {
  noteIds: string[];
  studentCount: number;
  kind: BehaviorKind;
}

const NOTHING_LOADED: SheetData = {
  stage: "elementary",
  lists: DEFAULT_BEHAVIOR_REASONS.elementary,
  roster: [],
  totals: new Map(),
};

/**
 * Points for the active classroom, read anew at each opening. A live read would go through the notes of the whole year after
 * every point, forty times for one that everybody gets.
 */
export function useBehaviorSheet(open: boolean) {
  const [data, setData] = useState(NOTHING_LOADED);
  const [isLoading, setLoading] = useState(true);
  const [isUnread, setUnread] = useState(false);
  const [mark, setMark] = useMoment<{ studentId: string; kind: BehaviorKind }>(MARK_MS);
  const [targets, setTargets] = useState<Student[]>();
  const [isGiving, setGiving] = useState(false);
  const [undo, setUndo] = useMoment<GivenPoints>(UNDO_MS);
  const [message, setMessage] = useState<string>();
  const latestLoad = useRef(0);

  // Every change stores them whole, so what another tab or device has added must be among them by then.
  const { data: lists } = useLiveQuery(readLists, [open && data.classroomId ? data.stage : undefined]);
  const [seenLists, setSeenLists] = useState(lists);
  if (lists !== seenLists) {
    setSeenLists(lists);
    if (lists) setData((current) => ({ ...current, lists }));
  }

  const load = useEffectEvent(async () => {
    const order = ++latestLoad.current;
    setLoading(true);
    try {
      const loaded = await readSheetData();
      if (order !== latestLoad.current) return;
      if (loaded) setData(loaded);
      setUnread(false);
    } catch {
      // What an earlier opening has shown is still worth more than an error.
      if (order === latestLoad.current) setUnread(data.roster.length === 0);
    }
    if (order === latestLoad.current) setLoading(false);
  });

  useEffect(() => {
    if (open) void load();
    else {
      setTargets(undefined);
      setUndo(undefined);
      setMessage(undefined);
    }
  }, [open, setUndo]);

  function count(studentIds: readonly string[], kind: BehaviorKind) {
    setData((current) => {
      const totals = new Map(current.totals);
      for (const id of studentIds) {
        const total = totals.get(id) ?? { positive: 0, negative: 0 };
        totals.set(id, { ...total, [kind]: total[kind] + 1 });
      }
      return { ...current, totals };
    });
  }

  return {
    ...data,
    isLoading,
    isUnread,
    mark,
    targets,
    isGiving,
    undo,
    message,

    async addPoint(studentId: string, kind: BehaviorKind, reason: string | undefined) {
      try {
        await behaviorService.addPoint(studentId, kind, reason);
      } catch {
        return;
      }
      setMark({ studentId, kind });
      count([studentId], kind);
    },

    async askForAll() {
      if (!data.classroomId) return;
      setMessage(undefined);
      try {
        const present = await behaviorService.bulkTargets(data.classroomId);
        const absent = findMarkedAbsent(data.classroomId);
        setTargets(present.filter(({ id }) => !absent.has(id)));
      } catch {
        setMessage("فهرست حاضران خوانده نشد — دوباره امتحان کن.");
      }
    },

    forgetTargets: () => setTargets(undefined),

    async giveToAll(kind: BehaviorKind, reason: string | undefined) {
      if (!targets || isGiving) return;
      setGiving(true);
      const studentIds = targets.map(({ id }) => id);
      try {
        const notes = await behaviorService.addPointsBulk(studentIds, kind, reason);
        count(studentIds, kind);
        setUndo({ noteIds: notes.map(({ id }) => id), studentCount: studentIds.length, kind });
      } catch {
        setMessage("ثبت دسته‌جمعی کامل نشد. تایم‌لاین دانش‌آموزان را ببین.");
        void load();
      }
      setTargets(undefined);
      setGiving(false);
    },

    async takeBack() {
      if (!undo || !data.classroomId) return;
      setUndo(undefined);
      try {
        await behaviorService.undoPoints(undo.noteIds);
        const notes = await repositories.studentNote.getByClassroom(data.classroomId);
        setData((current) => ({ ...current, totals: totalsOf(notes) }));
        if (notes.some(({ id }) => undo.noteIds.includes(id))) setMessage("برگرداندن انجام نشد.");
      } catch {
        setMessage("برگرداندن انجام نشد.");
      }
    },

    async saveLists(lists: BehaviorReasonLists) {
      await behaviorReasonStore.save(data.stage, lists);
      setData((current) => ({ ...current, lists }));
    },
  };
}

async function readLists(stage: ReasonStage | undefined): Promise<BehaviorReasonLists | undefined> {
  return stage && behaviorReasonStore.load(stage);
}

async function readSheetData(): Promise<SheetData | undefined> {
  const classroom = await getActiveClassroom();
  if (!classroom) return undefined;
  const stage = isSecondaryGrade(classroom.grade) ? "secondary" : "elementary";
  const [roster, notes, lists] = await Promise.all([
    repositories.student.getByClassroomId(classroom.id),
    repositories.studentNote.getByClassroom(classroom.id),
    behaviorReasonStore.load(stage),
  ]);
  return { classroomId: classroom.id, stage, lists, roster, totals: totalsOf(notes) };
}

function totalsOf(notes: readonly StudentNote[]): Map<string, Totals> {
  const totals = new Map<string, Totals>();
  for (const { studentId, type } of notes) {
    if (type === "general") continue;
    const total = totals.get(studentId) ?? { positive: 0, negative: 0 };
    total[type]++;
    totals.set(studentId, total);
  }
  return totals;
}
