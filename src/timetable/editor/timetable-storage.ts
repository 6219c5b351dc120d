import { requireActiveClassroom } from "@/shell/classroom/active-classroom";
import { db } from "@/store/core/db";
import type { Subject, WeekParity } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { getAnchorForParity, getCurrentWeekParity } from "@/store/rules/parity";
import { subjectsForClassroom } from "@/store/rules/subject-filters";
import {
  buildGridsFromSchedule,
  createEmptyGrid,
  type EditorCell,
  gridsToScheduleItems,
  type ScheduleGrids,
} from "@/timetable/model/schedule-grids";

interface StoredTimetable {
  classroomId: string;
  grade: number;
  /** What can be chosen. */
  subjects: Subject[];
  /** Also those that this teacher does not teach: a stored lesson may be one of them. */
  gradeSubjects: Subject[];
  grids: ScheduleGrids;
  isRotating: boolean;
  currentWeekParity: WeekParity;
  /** None yet, see `TimetableToSave`. */
  setPlaces?: readonly SetPlace[];
}

/** The active classroom's timetable. */
export async function loadTimetable(): Promise<StoredTimetable> {
  const classroom = await requireActiveClassroom();
  const [subjects, rows] = await Promise.all([
    repositories.subject.getByGrade(classroom.grade),
    repositories.weeklySchedule.getByClassroomId(classroom.id),
  ]);
  const isRotating = Boolean(classroom.rotationAnchor);
  // Odd and even lessons can arrive before their anchor does: neither week may lose the lessons that both share.
  const hasTwoWeeks = isRotating || rows.some((row) => isInGrid(row) && row.weekParity);
  return {
    classroomId: classroom.id,
    grade: classroom.grade,
    subjects: subjectsForClassroom(subjects, classroom),
    gradeSubjects: subjects,
    grids: buildGridsFromSchedule(rows, hasTwoWeeks),
    isRotating,
    currentWeekParity: getCurrentWeekParity(classroom.rotationAnchor) ?? "odd",
    // Lessons of one week, shown here as those of every week, are stored as what they look like.
    setPlaces: hasTwoWeeks === isRotating ? [] : undefined,
  };
}

/** A lesson of one week; without alternating weeks that is the odd one. */
export interface SetPlace extends Place {
  week: WeekParity;
}

interface TimetableToSave
  extends Pick<StoredTimetable, "classroomId" | "grids" | "isRotating" | "currentWeekParity"> {
  /**
   * What the teacher has set. All other lessons stay as they are stored by now, also where another tab has changed them.
   * Absent once she has used the switch for alternating weeks: then the grids are stored as a whole.
   */
  setPlaces?: readonly SetPlace[];
}

/** The lessons and the classroom's anchor change together: one without the other would show the wrong week. */
export function saveTimetable({
  classroomId,
  grids,
  isRotating,
  currentWeekParity,
  setPlaces,
}: TimetableToSave): Promise<void> {
  return db.transaction("rw", db.weeklySchedules, db.classrooms, async () => {
    const classroom = await repositories.classroom.getById(classroomId);
    if (!classroom) throw new Error("Classroom not found");
    const stored = await repositories.weeklySchedule.getByClassroomId(classroomId);
    // Where she hasn't used the switch, another tab may have: then that holds.
    const alternates = setPlaces ? Boolean(classroom.rotationAnchor) : isRotating;
    const isSet = (cell: Place) => !setPlaces || setPlaces.some((place) => isSamePlace(place, cell));
    // The editor can't show a sixth lesson, so it must not drop one either.
    const kept = stored
      .filter((row) => !isInGrid(row) || !isSet(row))
      .map((row) => ({ ...row, weekParity: row.weekParity ?? null }));
    const wanted = setPlaces
      ? putOnto(buildGridsFromSchedule(stored, alternates), grids, setPlaces, alternates === isRotating)
      : grids;
    const items = gridsToScheduleItems(wanted, classroomId, alternates).filter(isSet);
    await repositories.weeklySchedule.replaceSchedule(classroomId, [...items, ...kept]);
    const change = rotationAnchorChange(classroom.rotationAnchor, alternates, currentWeekParity);
    if (!change) return;
    const sharedAnchor = alternates && (await repositories.classroom.getSharedAnchor([classroomId]));
    await repositories.classroom.update({
      id: classroomId,
      ...(sharedAnchor ? { rotationAnchor: sharedAnchor } : change),
    });
  });
}

/** An anchor stays as it is while the weeks alternate: a new one could turn odd and even round for the rest of the year. */
export function rotationAnchorChange(
  storedAnchor: string | undefined,
  isRotating: boolean,
  wantedWeek: WeekParity,
  date?: Date,
): { rotationAnchor: string | undefined } | undefined {
  if (isRotating === Boolean(storedAnchor)) return undefined;
  return { rotationAnchor: isRotating ? getAnchorForParity(wantedWeek, date) : undefined };
}

/** A lesson that was set before the weeks began or ceased to alternate becomes one of every week. */
function putOnto(
  stored: ScheduleGrids,
  edited: ScheduleGrids,
  places: readonly SetPlace[],
  hasSameWeeks: boolean,
): ScheduleGrids {
  const ofWeek = (week: WeekParity) =>
    stored[week].map((cell, index) => {
      const isOfWeek = (place: SetPlace) => !hasSameWeeks || place.week === week;
      const set = places.filter((place) => isOfWeek(place) && isSamePlace(place, cell)).at(-1);
      return (set && edited[set.week][index]) || cell;
    });
  return { odd: ofWeek("odd"), even: ofWeek("even") };
}

type Place = Pick<EditorCell, "dayOfWeek" | "lessonOrder">;

function isInGrid(row: Place): boolean {
  return createEmptyGrid().some((cell) => isSamePlace(cell, row));
}

function isSamePlace(one: Place, other: Place): boolean {
  return one.dayOfWeek === other.dayOfWeek && one.lessonOrder === other.lessonOrder;
}
