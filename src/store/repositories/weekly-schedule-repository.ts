import { db } from "@/store/core/db";
import { now, weeklyScheduleId } from "@/store/core/ids";
import type { WeeklySchedule, WeekParity } from "@/store/core/records";
import {
  bulkPutDeterministic,
  bulkPutStamped,
  putDeterministic,
  type RecordFields,
} from "@/store/core/stamped-writes";
import { createId } from "@/store/rules/create-id";
import { BaseDexieRepository, liveRows } from "./base-repository";

type Slot = RecordFields<WeeklySchedule>;
export type SlotInput = Omit<Slot, "weekParity"> & { weekParity?: WeekParity | null };

/** One row stands for each classroom, day, lesson and parity. */
export class DexieWeeklyScheduleRepository extends BaseDexieRepository<WeeklySchedule> {
  constructor() {
    super(db.weeklySchedules, "WeeklySchedule");
  }

  /** Replaces what the slot held. */
  create(input: SlotInput): Promise<WeeklySchedule> {
    const slot = slotOf(input);
    return putDeterministic(this.table, idOf(slot), slot);
  }

  getByClassroomId(classroomId: string): Promise<WeeklySchedule[]> {
    return liveRows(this.table.where("classroomId").equals(classroomId));
  }

  async getByDay(classroomId: string, dayOfWeek: number): Promise<WeeklySchedule[]> {
    return (await this.getByClassroomId(classroomId)).filter((slot) => slot.dayOfWeek === dayOfWeek);
  }

  /**
   * Makes the classroom's timetable exactly the given slots; those that stay as they are keep their rows.
   * A slot without `weekParity` keeps the parity stored at its place; null means every week.
   */
  replaceSchedule(classroomId: string, inputs: readonly SlotInput[]): Promise<WeeklySchedule[]> {
    return db.transaction("rw", this.table, async () => {
      const stored = await this.getByClassroomId(classroomId);
      const parities = new Map(
        stored.filter((slot) => slot.weekParity).map((slot) => [placeOf(slot), slot.weekParity]),
      );
      const wanted = new Map<string, Slot>();
      for (const input of inputs) {
        const { weekParity = parities.get(placeOf(input)) } = input;
        const slot = slotOf({ ...input, weekParity });
        wanted.set(idOf(slot), slot);
      }

      const dropped = stored.filter((slot) => !wanted.has(slot.id));
      const time = now();
      if (dropped.length) {
        await bulkPutStamped(this.table, dropped, (slot) => ({ ...slot, deletedAt: time, updatedAt: time }));
      }

      const kept = new Map(stored.map((slot) => [slot.id, slot]));
      for (const [id, slot] of wanted) {
        const before = kept.get(id);
        if (before && !isSameLesson(before, slot)) kept.delete(id);
      }
      const changed = new Map([...wanted].filter(([id]) => !kept.has(id)));
      if (changed.size) {
        for (const slot of await bulkPutDeterministic(this.table, changed)) kept.set(slot.id, slot);
      }
      return [...wanted.keys()].flatMap((id) => kept.get(id) ?? []);
    });
  }
}

function slotOf(input: SlotInput): Slot {
  const { classroomId, dayOfWeek, lessonOrder, subjectId, startTime, endTime, weekParity } = input;
  return {
    classroomId,
    dayOfWeek,
    lessonOrder,
    subjectId,
    startTime,
    endTime,
    ...(weekParity && { weekParity }),
  };
}

function idOf(slot: Slot): string {
  return weeklyScheduleId(slot) ?? createId();
}

function placeOf({ dayOfWeek, lessonOrder }: SlotInput): string {
  return `${dayOfWeek} ${lessonOrder}`;
}

function isSameLesson(a: Slot, b: Slot): boolean {
  return (
    a.subjectId === b.subjectId &&
    a.startTime === b.startTime &&
    a.endTime === b.endTime &&
    a.weekParity === b.weekParity
  );
}
