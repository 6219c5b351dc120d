import { db } from "@/store/core/db";
import { TEACHER_ID } from "@/store/core/ids";
import type { Sex, Teacher } from "@/store/core/records";
import { putDeterministic } from "@/store/core/stamped-writes";
import { TeacherError } from "@/store/core/teacher-error";
import { SingleRowRepository } from "./base-repository";

interface TeacherInput {
  fullName: string;
  sex?: Sex;
  sexConfirmed?: boolean;
}

export class DexieTeacherRepository extends SingleRowRepository<Teacher> {
  constructor() {
    super(db.teachers, "Teacher");
  }

  /** Replaces a stored teacher together with the lists kept in the row: where there is one, call `update`. */
  create({ fullName, sex, sexConfirmed }: TeacherInput): Promise<Teacher> {
    return putDeterministic(this.table, TEACHER_ID, {
      fullName,
      sex,
      ...(sexConfirmed === true && { sexConfirmed }),
    });
  }

  async getCurrent(): Promise<Teacher | null> {
    return (await this.getAll())[0] ?? null;
  }

  addDismissedChapterAlert(key: string): Promise<void> {
    return db.transaction("rw", this.table, async () => {
      const teacher = await this.getCurrent();
      if (!teacher) throw new TeacherError("معلم یافت نشد");
      const dismissed = teacher.dismissedChapterAlerts ?? [];
      if (dismissed.includes(key)) return;
      await this.patch({ dismissedChapterAlerts: [...dismissed, key] });
    });
  }
}
