import { getActiveClassroom } from "@/shell/classroom/active-classroom";
import type { GradingScale } from "@/store/core/records";
import { TeacherError } from "@/store/core/teacher-error";
import { repositories } from "@/store/repositories/repositories";
import { isSecondaryGrade } from "@/store/rules/grades";
import { gradingScaleFor } from "@/store/rules/scores";

export interface GradingSetting {
  /** The teacher's own choice; a secondary class is marked out of 20 all the same. */
  scale: GradingScale;
  activeIsSecondary: boolean;
}

function readBoth() {
  return Promise.all([getActiveClassroom(), repositories.teacher.getCurrent()]);
}

/** The scale in force for the active classroom. */
export async function readGradingScale(): Promise<GradingScale> {
  return gradingScaleFor(...(await readBoth()));
}

export async function readGradingSetting(): Promise<GradingSetting> {
  const [classroom, teacher] = await readBoth();
  return { scale: gradingScaleFor(null, teacher), activeIsSecondary: isSecondaryGrade(classroom?.grade) };
}

export async function setGradingScale(gradingScale: GradingScale): Promise<void> {
  const teacher = await repositories.teacher.patch({ gradingScale });
  if (!teacher) throw new TeacherError("معلم یافت نشد");
}
