import { db } from "@/store/core/db";
import type { ExamResult } from "@/store/core/records";
import { addStamped, bulkAddStamped, bulkPutStamped, putStamped } from "@/store/core/stamped-writes";
import { assertScoreMatchesLevel, scoreOf } from "@/store/rules/scores";
import { BaseDexieRepository, liveRows, type Patch } from "./base-repository";
import { liveRowsOfEach } from "./live-rows-of-each";
import { buildExamResult, type ExamResultInput } from "./scored-records";

/** One live row stands for each exam and student: a result saved again goes into the stored row. */
export class DexieExamResultRepository extends BaseDexieRepository<ExamResult> {
  constructor() {
    super(db.examResults, "ExamResult");
  }

  async create(input: ExamResultInput): Promise<ExamResult> {
    const result = buildExamResult(input);
    return db.transaction("rw", this.table, async () => {
      const ofExam = await this.getByExam(result.examId);
      const stored = ofExam.find((row) => row.studentId === result.studentId);
      return stored
        ? putStamped(this.table, inPlaceOf(stored, result), stored)
        : addStamped(this.table, result);
    });
  }

  async bulkSave(inputs: readonly ExamResultInput[]): Promise<ExamResult[]> {
    const results = inputs.map(buildExamResult);
    const wanted = new Map(results.map((result) => [keyOf(result), result]));
    return db.transaction("rw", this.table, async () => {
      const ofExams = await this.getByExams(results.map((result) => result.examId));
      const stored = ofExams.filter((row) => wanted.has(keyOf(row)));
      const replaced = await bulkPutStamped(this.table, stored, (row) =>
        inPlaceOf(row, wanted.get(keyOf(row)) ?? row),
      );
      const known = new Set(stored.map(keyOf));
      const added = await bulkAddStamped(
        this.table,
        [...wanted.values()].filter((result) => !known.has(keyOf(result))),
      );
      const saved = new Map([...replaced, ...added].map((row) => [keyOf(row), row]));
      return results.flatMap((result) => saved.get(keyOf(result)) ?? []);
    });
  }

  override update({ id, ...changes }: Patch<ExamResult>): Promise<ExamResult> {
    return this.updateLive(id, (row) => {
      // A stored score that is none, as an old file may hold it, must not stand against a new level.
      const next = { ...row, score: scoreOf(row), ...changes };
      assertScoreMatchesLevel(next.score, next.level);
      return next;
    });
  }

  getByExam(examId: string): Promise<ExamResult[]> {
    return liveRows(this.table.where("examId").equals(examId));
  }

  async getByExams(examIds: readonly string[]): Promise<ExamResult[]> {
    return examIds.length ? liveRowsOfEach(this.table, "examId", examIds) : [];
  }

  getByStudent(studentId: string): Promise<ExamResult[]> {
    return liveRows(this.table.where("studentId").equals(studentId));
  }
}

function keyOf({ examId, studentId }: ExamResult): string {
  return `${examId} ${studentId}`;
}

function inPlaceOf(stored: ExamResult, result: ExamResult): ExamResult {
  return { ...result, id: stored.id, createdAt: stored.createdAt };
}
