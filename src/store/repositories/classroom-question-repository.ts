import Dexie from "dexie";
import { db } from "@/store/core/db";
import type { ClassroomQuestion } from "@/store/core/records";
import { addStamped, bulkAddStamped } from "@/store/core/stamped-writes";
import { assertScoreMatchesLevel, scoreOf } from "@/store/rules/scores";
import { byOldestDate, compareText } from "@/store/rules/text-order";
import { BaseDexieRepository, liveRows, type Patch } from "./base-repository";
import { buildClassroomQuestion, type ClassroomQuestionInput } from "./scored-records";

export class DexieClassroomQuestionRepository extends BaseDexieRepository<ClassroomQuestion> {
  constructor() {
    super(db.classroomQuestions, "ClassroomQuestion");
  }

  async create(input: ClassroomQuestionInput): Promise<ClassroomQuestion> {
    return addStamped(this.table, buildClassroomQuestion(input));
  }

  async bulkSave(inputs: readonly ClassroomQuestionInput[]): Promise<ClassroomQuestion[]> {
    return bulkAddStamped(this.table, inputs.map(buildClassroomQuestion));
  }

  override update({ id, ...changes }: Patch<ClassroomQuestion>): Promise<ClassroomQuestion> {
    return this.updateLive(id, (row) => {
      // A stored score that is none, as an old file may hold it, must not stand against a new level.
      const next = { ...row, score: scoreOf(row), ...changes };
      assertScoreMatchesLevel(next.score, next.performanceLevel);
      return next;
    });
  }

  getByDateAndSubject(classroomId: string, subjectId: string, date: string): Promise<ClassroomQuestion[]> {
    return liveRows(this.table.where("[classroomId+subjectId+date]").equals([classroomId, subjectId, date]));
  }

  async getByStudent(studentId: string): Promise<ClassroomQuestion[]> {
    return (await liveRows(this.table.where("studentId").equals(studentId))).sort(byOldestDate);
  }

  /** In the order of the ids. The table has no index on the classroom alone, but the first part of a longer one serves as well. */
  async getByClassroomId(classroomId: string): Promise<ClassroomQuestion[]> {
    const questions = await this.readBetween([classroomId, Dexie.minKey], [classroomId, Dexie.maxKey]);
    return questions.sort((a, b) => compareText(a.id, b.id));
  }

  /** In the order of the days. */
  getBySubject(classroomId: string, subjectId: string): Promise<ClassroomQuestion[]> {
    return this.readBetween([classroomId, subjectId], [classroomId, subjectId]);
  }

  private readBetween(from: unknown[], to: unknown[]): Promise<ClassroomQuestion[]> {
    const index = this.table.where("[classroomId+subjectId+date]");
    return liveRows(index.between([...from, Dexie.minKey], [...to, Dexie.maxKey]));
  }
}
