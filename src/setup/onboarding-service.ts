import { adoptActiveClassroom, getActiveClassroomId } from "@/shell/classroom/active-classroom";
import type {
  OnboardingClassroomDraft,
  OnboardingScheduleRow,
  OnboardingStudentDraft,
  OnboardingTeacherDraft,
} from "@/shell/classroom/onboarding-store";
import { deviceService } from "@/shell/server/device-service";
import { db } from "@/store/core/db";
import type { ClassroomInput } from "@/store/repositories/classroom-repository";
import { repositories } from "@/store/repositories/repositories";
import { parseAcademicYearText } from "@/store/rules/academic-years";
import { branchOf } from "@/store/rules/classrooms";
import { getAnchorForParity } from "@/store/rules/parity";
import { clearOnboardingThemeChoice, readOnboardingThemeChoice } from "./wizard/theme-choice";

interface ClassroomDrafts {
  classroom: OnboardingClassroomDraft;
  students: OnboardingStudentDraft[];
  schedule: OnboardingScheduleRow[];
}

const APP_VERSION = "1.1.0";

/** Makes records of the wizard's drafts: all of them or, when anything fails, none, so that a save can simply be tried again. */
export class OnboardingService {
  /** Ends the first run. A classroom is changed instead of added only while no setup was ever finished. */
  async complete({
    teacher,
    ...drafts
  }: ClassroomDrafts & { teacher: OnboardingTeacherDraft }): Promise<void> {
    const activeId = await getActiveClassroomId();
    const classroomId = await inOneTransaction(async () => {
      const settings = await repositories.appSettings.getSettings();
      await this.saveTeacher(teacher);
      const id = await saveClassroom(drafts, settings?.onboardingCompleted ? undefined : activeId);
      await this.finishSetup();
      return id;
    });
    await makeActive(classroomId);
    afterSetup(teacher);
  }

  async addClassroom(drafts: ClassroomDrafts): Promise<string> {
    const classroomId = await inOneTransaction(async () => saveClassroom(drafts));
    await makeActive(classroomId);
    return classroomId;
  }

  /** For a teacher whose classroom comes from the school. */
  async completeWithoutClassroom({ teacher }: { teacher: OnboardingTeacherDraft }): Promise<void> {
    await inOneTransaction(async () => {
      await this.saveTeacher(teacher);
      await this.finishSetup();
    });
    afterSetup(teacher);
  }

  async saveTeacher({ fullName, sex, sexConfirmed }: OnboardingTeacherDraft): Promise<void> {
    const stored = await repositories.teacher.patch({ fullName, ...(sexConfirmed && { sex, sexConfirmed }) });
    if (!stored) await repositories.teacher.create({ fullName, sex, sexConfirmed });
  }

  async finishSetup(): Promise<void> {
    const theme = readOnboardingThemeChoice();
    await repositories.appSettings.ensureSettings({ appVersion: APP_VERSION, theme: theme ?? "light" });
    await repositories.appSettings.patch({ onboardingCompleted: true, ...(theme && { theme }) });
  }
}

function inOneTransaction<R>(work: () => Promise<R>): Promise<R> {
  const { teachers, classrooms, weeklySchedules, students, appSettings } = db;
  return db.transaction("rw", [teachers, classrooms, weeklySchedules, students, appSettings], work);
}

async function saveClassroom(
  { classroom, students, schedule }: ClassroomDrafts,
  existingId?: string,
): Promise<string> {
  const existing = existingId ? await repositories.classroom.getById(existingId) : null;
  // One that the server knows came from the account, and the change would reach all of her devices.
  const unfinished = existing?._seq === undefined ? existing : null;
  const sharedAnchor = await repositories.classroom.getSharedAnchor([unfinished?.id]);
  const fields = fieldsOf(classroom, schedule, sharedAnchor);
  const { id: classroomId } = unfinished
    ? await repositories.classroom.update({ id: unfinished.id, ...fields })
    : await repositories.classroom.create(fields);

  await repositories.weeklySchedule.replaceSchedule(
    classroomId,
    schedule.map((row) => ({ ...row, classroomId, weekParity: row.weekParity ?? null })),
  );
  await repositories.student.createMany(students.map((student) => ({ ...student, classroomId })));
  return classroomId;
}

/** Every field is named, so that an existing classroom keeps nothing of an earlier grade. */
function fieldsOf(
  classroom: OnboardingClassroomDraft,
  schedule: OnboardingScheduleRow[],
  sharedAnchor: string | undefined,
): ClassroomInput {
  const alternates = schedule.some((row) => row.weekParity);
  return {
    name: classroom.name,
    grade: classroom.grade,
    academicYear: classroom.academicYear,
    yearStart: parseAcademicYearText(classroom.academicYear),
    branch: branchOf(classroom),
    mySubjectIds: classroom.mySubjectIds?.length ? [...classroom.mySubjectIds] : undefined,
    rotationAnchor: alternates
      ? (sharedAnchor ?? getAnchorForParity(classroom.rotationParity ?? "odd"))
      : undefined,
  };
}

/** The classroom is stored by now: if it can't be made active, the next start finds it. */
async function makeActive(classroomId: string): Promise<void> {
  await adoptActiveClassroom(classroomId).catch((error: unknown) =>
    console.error("The new classroom could not be made active", error),
  );
}

function afterSetup({ fullName }: OnboardingTeacherDraft): void {
  clearOnboardingThemeChoice();
  deviceService.fireAndForgetRegister();
  void deviceService.syncTeacherName(fullName);
}
