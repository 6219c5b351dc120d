import { db } from "@/store/core/db";
import { createBaseEntity, now } from "@/store/core/ids";
import type { Attendance, AttendanceStatus } from "@/store/core/records";
import { addStamped, bulkAddStamped, bulkPutStamped, type RecordFields } from "@/store/core/stamped-writes";
import { assertArchiveWritable, assertTeacherWriteAllowed } from "@/store/core/write-guards";
import { byOldestDate } from "@/store/rules/text-order";
import { BaseDexieRepository, liveRows } from "./base-repository";

type AttendanceInput = RecordFields<Attendance>;
type AbsenceFields = Pick<Attendance, "excused" | "description">;

const NOT_ABSENT: AbsenceFields = { excused: undefined, description: undefined };

/**
 * One live row stands for each student and day. Where a row is stored, saving a new one leaves it as it is and gives it back:
 * "all present" from a second tab must not wipe out the absences of the first.
 */
export class DexieAttendanceRepository extends BaseDexieRepository<Attendance> {
  constructor() {
    super(db.attendance, "Attendance");
  }

  create(input: AttendanceInput): Promise<Attendance> {
    return db.transaction("rw", this.table, async () => {
      this.assertWritable([input]);
      const day = await this.getByDate(input.classroomId, input.date);
      const stored = day.find((row) => row.studentId === input.studentId);
      return stored ?? addStamped(this.table, newRow(input));
    });
  }

  bulkSave(inputs: readonly AttendanceInput[]): Promise<Attendance[]> {
    return db.transaction("rw", this.table, async () => {
      this.assertWritable(inputs);
      const days = new Map(inputs.map((input) => [`${input.classroomId} ${input.date}`, input]));
      const stored = await Promise.all(
        Array.from(days.values(), ({ classroomId, date }) => this.getByDate(classroomId, date)),
      );
      const rows = new Map(stored.flat().map((row) => [keyOf(row), row]));
      const added: Attendance[] = [];
      for (const input of inputs) {
        if (rows.has(keyOf(input))) continue;
        const row = newRow(input);
        rows.set(keyOf(row), row);
        added.push(row);
      }
      for (const row of await bulkAddStamped(this.table, added)) rows.set(keyOf(row), row);
      return inputs.flatMap((input) => rows.get(keyOf(input)) ?? []);
    });
  }

  updateStatus(id: string, status: AttendanceStatus): Promise<Attendance> {
    return this.updateLive(id, (row) => ({ ...row, status, ...(status !== "absent" && NOT_ABSENT) }));
  }

  updateAbsenceFields(id: string, fields: AbsenceFields): Promise<Attendance> {
    return this.updateLive(id, (row) => ({ ...row, ...(row.status === "absent" ? fields : NOT_ABSENT) }));
  }

  getByDate(classroomId: string, date: string): Promise<Attendance[]> {
    return liveRows(this.table.where("[classroomId+date]").equals([classroomId, date]));
  }

  /** Both days included. */
  getBetween(classroomId: string, first: string, last: string): Promise<Attendance[]> {
    const index = this.table.where("[classroomId+date]");
    return liveRows(index.between([classroomId, first], [classroomId, last], true, true));
  }

  async getByStudentId(studentId: string): Promise<Attendance[]> {
    const rows = await liveRows(this.table.where("studentId").equals(studentId));
    return rows.sort(byOldestDate);
  }

  getByClassroom(classroomId: string): Promise<Attendance[]> {
    return liveRows(this.table.where("classroomId").equals(classroomId));
  }

  async hasAttendanceForDate(classroomId: string, date: string): Promise<boolean> {
    return (await this.getByDate(classroomId, date)).length > 0;
  }

  async getStudentAttendance(studentId: string, date: string): Promise<Attendance | null> {
    const rows = await this.getByStudentId(studentId);
    return rows.find((row) => row.date === date) ?? null;
  }

  deleteByDate(classroomId: string, date: string): Promise<number> {
    return db.transaction("rw", this.table, async () => {
      const rows = await this.getByDate(classroomId, date);
      const time = now();
      if (rows.length) {
        await bulkPutStamped(this.table, rows, (row) => ({ ...row, deletedAt: time, updatedAt: time }));
      }
      return rows.length;
    });
  }

  private assertWritable(inputs: readonly AttendanceInput[]): void {
    assertTeacherWriteAllowed(this.table);
    assertArchiveWritable(this.table, inputs);
  }
}

function keyOf({ studentId, date }: AttendanceInput): string {
  return `${studentId} ${date}`;
}

function newRow({ classroomId, studentId, date, status, excused, description }: AttendanceInput): Attendance {
  const absence = status === "absent" ? { excused, description } : {};
  return { ...createBaseEntity(), classroomId, studentId, date, status, ...absence };
}
