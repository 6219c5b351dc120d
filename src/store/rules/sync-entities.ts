/** Tables whose rows travel between the teacher's devices. */
export const SYNC_TABLES = [
  "teachers",
  "classrooms",
  "students",
  "weeklySchedules",
  "attendance",
  "lessonRecords",
  "homework",
  "studentNotes",
  "dailyNotes",
  "lessonContent",
  "classroomQuestions",
  "exams",
  "examResults",
  "parentMessages",
  "skippedTopics",
  "aiResults",
  "mergedSessions",
  "parentMeetings",
] as const;
export type SyncTable = (typeof SYNC_TABLES)[number];

/** The tables whose rows travel by sheet: a day of a classroom, an exam. */
export const SHEET_TABLE = { attendanceDay: "attendance", examSheet: "examResults" } as const;
export type SheetEntity = keyof typeof SHEET_TABLE;
export type SheetTable = (typeof SHEET_TABLE)[SheetEntity];

/** The tables whose rows travel one by one, each under its table's name. */
export type RecordTable = Exclude<SyncTable, SheetTable>;
export const RECORD_TABLES = SYNC_TABLES.filter(
  (table): table is RecordTable => table !== "attendance" && table !== "examResults",
);

export function isRecordEntity(entity: unknown): entity is RecordTable {
  return (RECORD_TABLES as unknown[]).includes(entity);
}

export function isSheetEntity(entity: unknown): entity is SheetEntity {
  return entity === "attendanceDay" || entity === "examSheet";
}

/** Every device and the server judge ids by this pattern: it can never change. */
export const SYNC_ID_PATTERN = /^[A-Za-z0-9_.:-]{1,64}$/;
