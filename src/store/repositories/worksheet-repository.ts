import { db } from "@/store/core/db";
import { createBaseEntity, isLive } from "@/store/core/ids";
import type { BaseEntity, Worksheet } from "@/store/core/records";
import { addUntracked } from "@/store/core/stamped-writes";
import { BaseDexieRepository, liveRows } from "./base-repository";

type WorksheetInput = Omit<Worksheet, keyof BaseEntity>;

const byTitle = new Intl.Collator("fa");

export class DexieWorksheetRepository extends BaseDexieRepository<Worksheet> {
  constructor() {
    super(db.worksheets, "Worksheet");
  }

  async create(input: WorksheetInput): Promise<Worksheet> {
    const worksheet = { ...createBaseEntity(), ...input };
    return addUntracked(this.table, worksheet);
  }

  async getByLessonContentId(lessonContentId: string): Promise<Worksheet | null> {
    const worksheets = await liveRows(this.table.where("lessonContentId").equals(lessonContentId));
    return worksheets[0] ?? null;
  }

  async getByChapter(grade: number, subjectId: string, chapterNumber: number): Promise<Worksheet[]> {
    const chapter = this.table
      .where("[grade+subjectId+chapterNumber]")
      .equals([grade, subjectId, chapterNumber]);
    return (await liveRows(chapter)).sort((a, b) => byTitle.compare(a.title, b.title));
  }

  getByGrade(grade: number): Promise<Worksheet[]> {
    return liveRows(this.table, (row) => isLive(row) && row.grade === grade);
  }
}
