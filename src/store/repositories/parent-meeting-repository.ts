/*
 * Stores meetings with parents, each tied to one classroom and a list of students. Creation stamps
 * a new row, updates pass through `updateLive` of the base class, and both lists read an index,
 * keep the live rows and sort them by `byNewestDate`.
 */
import { db } from "@/store/core/db";
import { createBaseEntity } from "@/store/core/ids";
import type { ParentMeeting } from "@/store/core/records";
import { addStamped, type RecordFields } from "@/store/core/stamped-writes";
import { byNewestDate } from "@/store/rules/text-order";
import { BaseDexieRepository, liveRows } from "./base-repository";

type ParentMeetingInput = RecordFields<ParentMeeting>;
/**
 * Classroom and students are set at creation; the type keeps an update from naming them.
 */
type ParentMeetingForm = { id: string } & Partial<Omit<ParentMeetingInput, "classroomId" | "studentIds">>;

export class DexieParentMeetingRepository extends BaseDexieRepository<ParentMeeting> {
  constructor() {
    super(db.parentMeetings, "ParentMeeting");
  }

  create(input: ParentMeetingInput): Promise<ParentMeeting> {
    return addStamped(this.table, {
      ...createBaseEntity(),
      ...input,
      studentIds: [...input.studentIds],
    });
  }

  /** Takes the whole follow-up: leaving it out removes it. */
  override update({
    id,
    date,
    topic,
    outcome,
    followUp,
    followUpDate,
  }: ParentMeetingForm): Promise<ParentMeeting> {
    // An omitted topic keeps its stored value, while an empty string counts as given and replaces
    // it.
    return this.updateLive(id, (row) => ({
      ...row,
      date: date ?? row.date,
      topic: topic ?? row.topic,
      outcome: outcome ?? row.outcome,
      followUp,
      followUpDate,
    }));
  }

  async getByClassroom(classroomId: string): Promise<ParentMeeting[]> {
    return (await liveRows(this.table.where("classroomId").equals(classroomId))).sort(byNewestDate);
  }

  async getByStudent(studentId: string): Promise<ParentMeeting[]> {
    // The index holds an entry for each id in the array, so a meeting with students a and b is
    // found under either.
    return (await liveRows(this.table.where("studentIds").equals(studentId))).sort(byNewestDate);
  }
}
