import { create } from "zustand";
import { tabStorage } from "@/platform/storage";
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

const STUDENTS_KEY = "onboarding_students";

/**
 * What the wizard has gathered. It makes no records before the teacher confirms the last step. The students also outlive
 * the page: a cheap phone drops it while she looks up her class list elsewhere.
 */
export const useOnboardingStore = create<OnboardingDraft & OnboardingActions>()((set) => ({
  ...empty,
  students: readStudents(),
  setMode: (mode) => set({ mode }),
  setTeacher: (teacher) => set({ teacher }),
  setClassroom: (classroom) => set({ classroom }),
  setStudents(students) {
    set({ students });
    tabStorage.writeJson(STUDENTS_KEY, students);
  },
  setSchedule: (schedule) => set({ schedule }),
  reset() {
    set(empty);
    tabStorage.remove(STUDENTS_KEY);
  },
}));

function readStudents(): OnboardingStudentDraft[] {
  const stored = tabStorage.readJson(STUDENTS_KEY);
  return Array.isArray(stored) ? stored.filter(isStudent) : [];
}

function isStudent(value: unknown): value is OnboardingStudentDraft {
  const { firstName, lastName } = (value ?? {}) as Partial<Record<string, unknown>>;
  return typeof firstName === "string" && typeof lastName === "string";
}
