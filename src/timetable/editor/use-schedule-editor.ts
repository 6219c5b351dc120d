import { useEffect, useEffectEvent, useRef, useState } from "react";
import { errorSentence } from "@/shell/error-sentence";
import type { Subject, WeekParity } from "@/store/core/records";
import {
  collapseRotatingGrids,
  copyGrid,
  createEmptyGrid,
  expandRotatingGrids,
  rotatedOffDialogText,
  type ScheduleGrids,
  shouldConfirmRotatingOff,
} from "@/timetable/model/schedule-grids";
import { loadTimetable, type SetPlace, saveTimetable } from "./timetable-storage";

/** Asks before a week that holds lessons is dropped. */
export interface RotatingOffRequest {
  message: string;
  keep: WeekParity;
}

interface EditorState {
  /** Known once the timetable was read. Until then nothing may be written: the empty grids would wipe it. */
  classroomId?: string;
  grade?: number;
  subjects: Subject[];
  gradeSubjects: Subject[];
  grids: ScheduleGrids;
  isLoading: boolean;
  isSaving: boolean;
  isChanged: boolean;
  /** Absent while all is to be stored as it is here. */
  setPlaces?: readonly SetPlace[];
  error?: string;
  isRotating: boolean;
  /** What the present week is to be when a classroom begins to alternate. */
  currentWeekParity: WeekParity;
  lastEditedWeek: WeekParity;
  rotatingOffRequest?: RotatingOffRequest;
  undoGrids?: ScheduleGrids;
}

const initial: EditorState = {
  subjects: [],
  gradeSubjects: [],
  grids: { odd: createEmptyGrid(), even: createEmptyGrid() },
  isLoading: true,
  isSaving: false,
  isChanged: false,
  setPlaces: [],
  isRotating: false,
  currentWeekParity: "odd",
  lastEditedWeek: "odd",
};

/** The timetable of the active classroom while it is edited. Nothing is stored before `save`. */
export function useScheduleEditor() {
  const [state, setState] = useState(initial);
  // Several changes and a save may follow each other before the next drawing: each builds on the one before.
  const latest = useRef(initial);
  const saveAfterRequest = useRef<() => void>(undefined);

  function change(changes: Partial<EditorState>) {
    latest.current = { ...latest.current, ...changes };
    setState(latest.current);
  }

  const load = useEffectEvent(async () => {
    try {
      const timetable = await loadTimetable();
      change({ ...timetable, isLoading: false, lastEditedWeek: timetable.currentWeekParity });
    } catch (error) {
      change({ isLoading: false, error: errorSentence(error, "خطا در بارگذاری برنامه") });
    }
  });
  useEffect(() => void load(), []);

  function updateSlot(week: WeekParity, dayOfWeek: number, lessonOrder: number, subjectId: string) {
    const { grids, setPlaces } = latest.current;
    const grid = grids[week].map((cell) =>
      cell.dayOfWeek === dayOfWeek && cell.lessonOrder === lessonOrder ? { ...cell, subjectId } : cell,
    );
    change({
      grids: { ...grids, [week]: grid },
      setPlaces: setPlaces && [...setPlaces, { week, dayOfWeek, lessonOrder }],
      lastEditedWeek: week,
      isChanged: true,
    });
  }

  function setRotating(on: boolean, week: WeekParity = "odd") {
    const { grids, lastEditedWeek } = latest.current;
    if (on) {
      change({
        isRotating: true,
        currentWeekParity: week,
        lastEditedWeek: week,
        grids: expandRotatingGrids(grids),
        setPlaces: undefined,
        isChanged: true,
      });
    } else if (!askBeforeDropping(lastEditedWeek)) switchOff(lastEditedWeek);
  }

  /** True when the other week holds lessons, so that the teacher has to decide first. */
  function askBeforeDropping(keep: WeekParity, thenSave?: () => void): boolean {
    const { grids } = latest.current;
    if (!shouldConfirmRotatingOff(grids, keep)) return false;
    saveAfterRequest.current = thenSave;
    change({ rotatingOffRequest: { message: rotatedOffDialogText(grids, keep), keep } });
    return true;
  }

  function switchOff(keep: WeekParity) {
    const { grids } = latest.current;
    change({
      undoGrids: copyOf(grids),
      grids: collapseRotatingGrids(grids, keep),
      setPlaces: undefined,
      isRotating: false,
      currentWeekParity: "odd",
      lastEditedWeek: "odd",
      isChanged: true,
    });
  }

  function confirmRotatingOff() {
    const request = latest.current.rotatingOffRequest;
    if (!request) return;
    change({ rotatingOffRequest: undefined });
    switchOff(request.keep);
    saveAfterRequest.current?.();
  }

  function cancelRotatingOff() {
    change({ rotatingOffRequest: undefined });
  }

  async function write(
    toSave: Pick<EditorState, "grids" | "isRotating" | "setPlaces">,
    failure: string,
    then: () => void,
  ): Promise<void> {
    const { classroomId, currentWeekParity, isSaving } = latest.current;
    if (!classroomId || isSaving) return;
    change({ isSaving: true, error: undefined });
    try {
      await saveTimetable({ classroomId, currentWeekParity, ...toSave });
    } catch {
      return change({ isSaving: false, error: failure });
    }
    change({ isSaving: false, isChanged: false, setPlaces: [] });
    then();
  }

  async function save(then?: () => void): Promise<void> {
    const { grids, isRotating, setPlaces } = latest.current;
    // Lessons of an even week can be stored although the classroom doesn't alternate: they are out of sight here.
    if (!isRotating && askBeforeDropping("odd", () => void save(then))) return;
    await write({ grids, isRotating, setPlaces }, "خطا در ذخیره برنامه", () => then?.());
  }

  /** Stored at once, unlike the switch-off that it takes back. */
  async function undoRotatingOff(then?: () => void): Promise<void> {
    const { undoGrids } = latest.current;
    if (!undoGrids) return;
    await write({ grids: undoGrids, isRotating: true }, "خطا در برگرداندن برنامه", () => {
      change({
        grids: copyOf(undoGrids),
        isRotating: true,
        lastEditedWeek: latest.current.currentWeekParity,
        undoGrids: undefined,
      });
      then?.();
    });
  }

  return {
    ...state,
    updateSlot,
    setRotating,
    save,
    confirmRotatingOff,
    cancelRotatingOff,
    undoRotatingOff,
  };
}

function copyOf({ odd, even }: ScheduleGrids): ScheduleGrids {
  return { odd: copyGrid(odd), even: copyGrid(even) };
}
