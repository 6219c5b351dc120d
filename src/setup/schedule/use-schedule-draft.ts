import { useEffect, useState } from "react";
import { type OnboardingScheduleRow, useOnboardingStore } from "@/shell/classroom/onboarding-store";
import { useLiveQuery } from "@/shell/use-live-query";
import type { Branch, Subject, WeekParity } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { isSubjectOfClassroom } from "@/store/rules/subject-filters";
import { compareText } from "@/store/rules/text-order";
import {
  buildGridsFromSchedule,
  collapseRotatingGrids,
  expandRotatingGrids,
  gridsToScheduleItems,
  type ScheduleGrids,
  shouldConfirmRotatingOff,
} from "@/timetable/model/schedule-grids";
import { ScheduleTemplateService } from "@/timetable/model/schedule-template-service";

/** The timetable that the wizard has gathered so far. Weeks alternate exactly while some lesson belongs to one of them. */
export function useScheduleDraft() {
  const { classroom, schedule, setSchedule, setClassroom } = useOnboardingStore();
  const { grade, branch, mySubjectIds } = classroom ?? {};
  const { data: subjects, error } = useLiveQuery(subjectsOf, [grade, branch, mySubjectIds?.join(" ")], {
    errorMessage: "خطا در بارگذاری درس‌ها",
  });
  const [isRotating, setRotating] = useState(() => alternates(schedule));
  const [isUnplanned, setUnplanned] = useState(false);
  const [undoGrids, setUndoGrids] = useState<ScheduleGrids>();
  const grids = buildGridsFromSchedule(schedule, isRotating);

  function write(next: ScheduleGrids, rotating: boolean) {
    setSchedule(gridsToScheduleItems(next, "", rotating).map(rowOf));
    setRotating(rotating);
  }

  // Also after a suggested timetable, and after another visit to the classroom's step.
  useEffect(() => {
    if (!classroom || Boolean(classroom.rotationParity) === isRotating) return;
    const { rotationParity: _, ...rest } = classroom;
    setClassroom(isRotating ? { ...rest, rotationParity: "odd" } : rest);
  }, [classroom, isRotating, setClassroom]);

  useEffect(() => {
    if (!subjects || grade === undefined) return;
    const isPlanned = () =>
      useOnboardingStore.getState().schedule.some((row) => subjects.some(({ id }) => id === row.subjectId));
    if (isPlanned()) return;
    let isCurrent = true;
    const suggest = async () => {
      const template = await new ScheduleTemplateService().getTemplateForGrade(grade);
      // A lesson that the teacher has chosen meanwhile is worth more than a suggestion.
      if (!isCurrent || isPlanned()) return;
      setSchedule(template.map(rowOf));
      setRotating(alternates(template));
    };
    void suggest().finally(() => isCurrent && setUnplanned(!isPlanned()));
    return () => {
      isCurrent = false;
    };
  }, [grade, subjects, setSchedule]);

  return {
    classroom,
    subjects: subjects ?? [],
    error,
    grids,
    isRotating,
    /** True when no timetable could be suggested: this one is the teacher's to fill in. */
    isUnplanned,
    canUndo: undoGrids !== undefined,

    update(week: WeekParity, dayOfWeek: number, lessonOrder: number, subjectId: string) {
      const changed = grids[week].map((cell) =>
        cell.dayOfWeek === dayOfWeek && cell.lessonOrder === lessonOrder ? { ...cell, subjectId } : cell,
      );
      write({ ...grids, [week]: changed }, isRotating);
    },

    switchOn() {
      write(expandRotatingGrids(grids), true);
    },

    /** Whether switching off now would drop lessons of the other week. */
    losesLessons: (keep: WeekParity) => shouldConfirmRotatingOff(grids, keep),

    switchOff(keep: WeekParity) {
      setUndoGrids(grids);
      write(collapseRotatingGrids(grids, keep), false);
    },

    undoSwitchOff() {
      if (undoGrids) write(undoGrids, true);
      setUndoGrids(undefined);
    },
  };
}

function alternates(rows: readonly { weekParity?: WeekParity | null }[]): boolean {
  return rows.some((row) => row.weekParity);
}

function rowOf({
  dayOfWeek,
  lessonOrder,
  subjectId,
  weekParity,
}: Omit<OnboardingScheduleRow, "weekParity"> & { weekParity?: WeekParity | null }): OnboardingScheduleRow {
  return { dayOfWeek, lessonOrder, subjectId, ...(weekParity && { weekParity }) };
}

/** Those that the teacher teaches in the classroom of the draft. */
async function subjectsOf(grade?: number, branch?: Branch, mySubjectIds?: string) {
  if (grade === undefined) return undefined;
  const classroom = { grade, branch, mySubjectIds: mySubjectIds?.split(" ") };
  const ofGrade = await repositories.subject.getByGrade(grade);
  return ofGrade.filter((subject) => isSubjectOfClassroom(subject, classroom)).sort(compareSubjects);
}

/** As the official timetable lists them: by the number at the end of their ids. */
function compareSubjects(a: Subject, b: Subject): number {
  return numberOf(a) - numberOf(b) || a.sortOrder - b.sortOrder || compareText(a.id, b.id);
}

function numberOf({ id }: Subject): number {
  const [, number] = /_(\d+)$/.exec(id) ?? [];
  return number === undefined ? Number.MAX_SAFE_INTEGER : Number(number);
}
