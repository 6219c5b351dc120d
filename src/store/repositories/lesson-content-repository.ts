import { db } from "@/store/core/db";
import { createBaseEntity, isLive, now } from "@/store/core/ids";
import type { LessonContent } from "@/store/core/records";
import { addStamped, bulkPutStamped, type RecordFields } from "@/store/core/stamped-writes";
import { compareLessonSequence } from "@/store/rules/lesson-sequence";
import { BaseDexieRepository, liveRows } from "./base-repository";

type WithDefault = "section" | "source" | "isPlanAvailable";
export type LessonContentInput = Omit<RecordFields<LessonContent>, WithDefault> &
  Partial<Pick<LessonContent, WithDefault>>;

export class DexieLessonContentRepository extends BaseDexieRepository<LessonContent> {
  constructor() {
    super(db.lessonContent, "LessonContent");
  }

  create(fields: LessonContentInput, extra?: Partial<RecordFields<LessonContent>>): Promise<LessonContent> {
    return addStamped(this.table, {
      ...createBaseEntity(),
      ...fields,
      ...extra,
      section: fields.section ?? 1,
      source: fields.source ?? "local",
      isPlanAvailable: fields.isPlanAvailable ?? true,
    });
  }

  /** Writes only the topics whose place changes, and gives their number. */
  setTeacherPlanOrders(orders: ReadonlyMap<string, number>): Promise<number> {
    return db.transaction("rw", this.table, async () => {
      const rows = await this.table.bulkGet([...orders.keys()]);
      const moved = rows
        .filter((row) => row !== undefined)
        .filter((row) => isLive(row) && row.teacherPlanOrder !== orders.get(row.id));
      const updatedAt = now();
      if (moved.length) {
        await bulkPutStamped(this.table, moved, (row) => ({
          ...row,
          teacherPlanOrder: orders.get(row.id),
          updatedAt,
        }));
      }
      return moved.length;
    });
  }

  async getByPage(grade: number, subjectId: string, page: number): Promise<LessonContent | null> {
    const rows = await this.readGradeSubject(grade, subjectId);
    return rows.find((row) => row.pageStart <= page && page <= row.pageEnd) ?? null;
  }

  async getByGradeSubject(grade: number, subjectId: string): Promise<LessonContent[]> {
    return (await this.readGradeSubject(grade, subjectId)).sort(compareLessonSequence);
  }

  /** What the teacher has written herself is no syllabus: after a restore it stands alone. Reads no more topics than it must. */
  async hasSyllabus(grade: number): Promise<boolean> {
    const isOfficial = (row: LessonContent) => isLive(row) && row.source !== "local" && !row.editsByTeacher;
    return (await this.table.where("grade").equals(grade).filter(isOfficial).first()) !== undefined;
  }

  async getByGrade(grade: number): Promise<LessonContent[]> {
    return (await liveRows(this.table.where("grade").equals(grade))).sort(compareLessonSequence);
  }

  private readGradeSubject(grade: number, subjectId: string): Promise<LessonContent[]> {
    return liveRows(this.table.where("[grade+subjectId]").equals([grade, subjectId]));
  }
}
