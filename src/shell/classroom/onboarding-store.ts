import { create } from "zustand";
import type { Branch, Sex, WeekParity } from "@/store/core/records";

/** The same wizard sets up a fresh installation and adds one more classroom later. */
export type OnboardingMode = "initial" | "add-classroom";

export interface OnboardingTeacherDraft {
  fullName: string;
  sex: Sex;
  sexConfirmed: boolean;
}

export interface OnboardingClassroomDraft {
  name: string;
  grade: number;
  academicYear: string;
  branch?: Branch;
  /** Absent when none is chosen. */
  mySubjectIds?: string[];
  /** What the week in which the setup ends is to be; odd when absent. Whether weeks alternate is told by the lessons. */
  rotationParity?: WeekParity;
}

export interface OnboardingStudentDraft {
  firstName: string;
  lastName: string;
}

export interface OnboardingScheduleRow {
  dayOfWeek: number;
  lessonOrder: number;
  subjectId: string;
  /** Absent for a lesson held every week. */
  weekParity?: WeekParity;
}

interface OnboardingDraft {
  mode: OnboardingMode;
  teacher: OnboardingTeacherDraft | undefined;
  classroom: OnboardingClassroomDraft | undefined;
  students: OnboardingStudentDraft[];
  schedule: OnboardingScheduleRow[];
}

interface OnboardingActions {
  setMode(mode: OnboardingMode): void;
  setTeacher(teacher: OnboardingTeacherDraft): void;
  setClassroom(classroom: OnboardingClassroomDraft): void;
  setStudents(students: OnboardingStudentDraft[]): void;
  setSchedule(schedule: OnboardingScheduleRow[]): void;
  reset(): void;
}

const empty: OnboardingDraft = {
  mode: "initial",
  teacher: undefined,
  classroom: undefined,
  students: [],
  schedule: [],
};

/** What the wizard has gathered. It lives in memory only: nothing is stored before the teacher confirms the last step. */
export const useOnboardingStore = create<OnboardingDraft & OnboardingActions>()((set) => ({
  ...empty,
  setMode: (mode) => set({ mode }),
  setTeacher: (teacher) => set({ teacher }),
  setClassroom: (classroom) => set({ classroom }),
  setStudents: (students) => set({ students }),
  setSchedule: (schedule) => set({ schedule }),
  reset: () => set(empty),
}));
