import Dexie, { type Table } from "dexie";
import type {
  AiResult,
  AppSettings,
  AssetCacheEntry,
  Attendance,
  Classroom,
  ClassroomQuestion,
  ContentPackage,
  DailyNote,
  Exam,
  ExamResult,
  Homework,
  LessonContent,
  LessonRecord,
  MergedSession,
  OfficialCurriculum,
  ParentMeeting,
  ParentMessage,
  SkippedTopic,
  Student,
  StudentNote,
  Subject,
  Teacher,
  TeachingProgress,
  WeeklySchedule,
  Worksheet,
} from "./records";
import { defineSchema } from "./schema";
import { refreshArchiveLock } from "./write-guards";

/** Told to the window as soon as `isBlocked` holds. */
export const DATABASE_BLOCKED = "dorvik-database-blocked";

export class LocalDatabase extends Dexie {
  declare readonly teachers: Table<Teacher, string>;
  declare readonly classrooms: Table<Classroom, string>;
  declare readonly students: Table<Student, string>;
  declare readonly subjects: Table<Subject, string>;
  declare readonly weeklySchedules: Table<WeeklySchedule, string>;
  declare readonly attendance: Table<Attendance, string>;
  declare readonly teachingProgress: Table<TeachingProgress, string>;
  declare readonly lessonRecords: Table<LessonRecord, string>;
  declare readonly homework: Table<Homework, string>;
  declare readonly studentNotes: Table<StudentNote, string>;
  declare readonly officialCurriculum: Table<OfficialCurriculum, string>;
  declare readonly appSettings: Table<AppSettings, string>;
  declare readonly dailyNotes: Table<DailyNote, string>;
  declare readonly lessonContent: Table<LessonContent, string>;
  declare readonly worksheets: Table<Worksheet, string>;
  declare readonly classroomQuestions: Table<ClassroomQuestion, string>;
  declare readonly exams: Table<Exam, string>;
  declare readonly examResults: Table<ExamResult, string>;
  declare readonly parentMessages: Table<ParentMessage, string>;
  declare readonly skippedTopics: Table<SkippedTopic, string>;
  declare readonly aiResults: Table<AiResult, string>;
  declare readonly mergedSessions: Table<MergedSession, string>;
  declare readonly assetCacheEntries: Table<AssetCacheEntry, string>;
  declare readonly contentPackages: Table<ContentPackage, string>;
  declare readonly parentMeetings: Table<ParentMeeting, string>;

  /** Whether this page can't use the database any more, or never could because a newer version has it. */
  isLost = false;
  /** Whether a page of an older build holds on to the database. This one opens as soon as that lets go. */
  isBlocked = false;
  private readonly closedListeners = new Set<() => void>();

  constructor(name: string) {
    // Dexie's cache would show a live query changes that are not committed yet.
    super(name, { cache: "disabled" });
    defineSchema(this);
    this.on("ready", (opened) => this.prepare(opened), true);
    this.on("blocked", () => {
      this.isBlocked = true;
      dispatchEvent(new Event(DATABASE_BLOCKED));
    });
    this.on("versionchange", () => {
      this.closeForGood();
      return false;
    });
  }

  /** Tells when the connection is lost: from then on no request succeeds, and live queries are silent, until the page loads again. */
  onClosed(listener: () => void): () => void {
    this.closedListeners.add(listener);
    return () => {
      this.closedListeners.delete(listener);
    };
  }

  private async prepare(opened: Dexie): Promise<void> {
    const connection = this.backendDB();
    if (Math.floor(connection.version / 10) > this.verno) {
      this.tellLoss();
      // Dexie would open it all the same, and this older page would write rows that the newer one can't read.
      throw new DOMException(`${this.name} belongs to a newer version of the application`, "VersionError");
    }
    this.isLost = false;
    this.isBlocked = false;
    connection.addEventListener("close", () => this.closeForGood());
    await refreshArchiveLock(opened);
  }

  /** Another tab upgrades or deletes the database, or the browser took it away: an old page must not write into the next one. */
  private closeForGood(): void {
    this.close({ disableAutoOpen: true });
    this.tellLoss();
  }

  private tellLoss(): void {
    this.isLost = true;
    for (const listener of this.closedListeners) listener();
  }
}

export const db = new LocalDatabase("dorvik-moallem");

type TableName = {
  [Name in keyof LocalDatabase]: LocalDatabase[Name] extends Table ? Name : never;
}[keyof LocalDatabase];
export type RowOf<Name extends TableName> =
  LocalDatabase[Name] extends Table<infer Row, string> ? Row : never;

export function onDatabaseClosed(listener: () => void): () => void {
  return db.onClosed(listener);
}

export function isDatabaseClosed(): boolean {
  return db.isLost;
}
