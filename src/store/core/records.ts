/**
 * The records of the local database, one type for each table.
 * An optional field is absent when it has no value: a key stored with `undefined` or `null` would travel to other devices.
 */

import type { SyncSettings } from "./sync-settings";

export interface BaseEntity {
  id: string;
  createdAt: string;
  updatedAt: string;
  deletedAt: string | null;
  version: number;
}

/** What synchronised rows carry besides: `_dirty` is 1 or absent, never 0, so that its index holds exactly the unsent rows. */
export interface SyncFields {
  _dirty?: 1;
  _seq?: number;
  _syncErr?: string;
}

export interface SyncedEntity extends BaseEntity, SyncFields {}

export type Theme = "light" | "dark" | "system";
export type Look = "glass" | "soft";
export type PerformanceLevel = "needsEffort" | "acceptable" | "good" | "veryGood";
export type GradingScale = "descriptive4" | "numeric20";
export type WeekParity = "odd" | "even";
export type Branch = "math" | "exp" | "hum" | "isl";
export type Sex = "male" | "female";

export interface BehaviorReason {
  id: string;
  label: string;
  icon: string;
}
export interface BehaviorReasonLists {
  positive: BehaviorReason[];
  negative: BehaviorReason[];
}
export type ReasonStage = "elementary" | "secondary";

export interface Teacher extends SyncedEntity {
  fullName: string;
  sex?: Sex;
  /** True once the teacher has confirmed it, otherwise absent. */
  sexConfirmed?: boolean;
  gradingScale?: GradingScale;
  behaviorReasons?: Partial<Record<ReasonStage, BehaviorReasonLists>>;
  dismissedChapterAlerts?: string[];
}

export interface ClassroomSchoolLink {
  organizationId: string;
  orgClassroomId: string;
  organizationName: string;
  linkId: string;
  assignmentId: string;
  kind: "homeroom" | "subject";
  linkedAt: string;
  unlinkedAt?: string;
  fromSchool?: "gradeYear"[];
  schoolName?: string;
  scheduleBase?: string[];
}

export interface Classroom extends SyncedEntity {
  name: string;
  grade: number;
  academicYear: string;
  yearStart?: number;
  /** Belongs to this device and never travels. */
  isActive: boolean;
  /** The Saturday that opens an odd week. */
  rotationAnchor?: string;
  branch?: Branch;
  /** Absent means every subject of the grade; never empty. */
  mySubjectIds?: string[];
  /** A classroom is archived exactly when this key is present. */
  archivedAt?: string;
  promotedFrom?: string;
  schoolLink?: ClassroomSchoolLink;
  /** The school's ids of students whom the teacher has deleted here. A new device never gets their own rows. */
  deletedSchoolStudents?: string[];
}

export type PhoneOwner = "father" | "mother" | "student";
export interface ExtraPhone {
  owner: PhoneOwner;
  number: string;
}

export type SpecialNeed =
  | "adhd"
  | "autism"
  | "borderline"
  | "learningDisability"
  | "speechLanguage"
  | "gifted"
  | "hearingImpairment"
  | "visualImpairment"
  | "other";

export type ParentsStatus =
  "together" | "divorced" | "fatherDeceased" | "motherDeceased" | "bothDeceased" | "other";

export interface FamilyStatus {
  parentsStatus: ParentsStatus;
  primaryGuardian?: string;
  notes?: string;
}

export interface SchoolContact {
  parentName?: string;
  parentPhone?: string;
  parentPhoneOwner?: "mother" | "student";
  extraPhones?: ExtraPhone[];
  birthdate?: string;
}

export interface StudentSchoolLink {
  organizationId: string;
  orgStudentId: string;
  fromSchool?: ("name" | "nationalCode")[];
  departed?: "left" | "moved";
  schoolContact?: SchoolContact;
}

export interface SchoolFile {
  specialNeeds?: SpecialNeed[];
  familyStatus?: FamilyStatus;
}

export interface Student extends SyncedEntity {
  /** One person keeps it across the classrooms of later school years. */
  personId: string;
  classroomId: string;
  firstName: string;
  lastName: string;
  nationalCode?: string;
  parentName?: string;
  parentPhone?: string;
  parentPhoneOwner?: PhoneOwner;
  extraPhones?: ExtraPhone[];
  studentNumber?: number | string;
  /** Gregorian, YYYY-MM-DD. */
  birthdate?: string;
  isActive: boolean;
  specialNeeds?: SpecialNeed[];
  familyStatus?: FamilyStatus;
  schoolLink?: StudentSchoolLink;
  schoolFile?: SchoolFile;
}

export interface Subject extends BaseEntity {
  name: string;
  grade: number;
  branch?: Branch;
  sortOrder: number;
  color: string;
  icon: string;
  isDefault: boolean;
}

export interface WeeklySchedule extends SyncedEntity {
  classroomId: string;
  /** 1 = Saturday to 5 = Wednesday. */
  dayOfWeek: number;
  /** From 1. */
  lessonOrder: number;
  subjectId: string;
  startTime?: string;
  endTime?: string;
  /** Absent for a lesson held every week. */
  weekParity?: WeekParity;
}

export type AttendanceStatus = "present" | "absent" | "late";
export interface Attendance extends SyncedEntity {
  classroomId: string;
  studentId: string;
  date: string;
  status: AttendanceStatus;
  /** Only while absent. `false` is an answer; only an absent key means undecided. */
  excused?: boolean;
  description?: string;
}

export interface TeachingProgress extends BaseEntity {
  classroomId: string;
  subjectId: string;
  completedTopics: number;
  targetTopics: number;
  status: "ahead" | "behind" | "onTrack";
  lastTeachingDate?: string;
}

export interface LessonRecord extends SyncedEntity {
  classroomId: string;
  subjectId: string;
  date: string;
  lessonContentIds: string[];
  activity?: string;
  homeworkSummary?: string;
  notes?: string;
  completed: boolean;
}

export type HomeworkLevel = "general" | "challenging" | "creative" | "group";
export interface Homework extends SyncedEntity {
  classroomId: string;
  subjectId: string;
  title: string;
  description?: string;
  dueDate?: string;
  dateAssigned: string;
  generatedByAI: boolean;
  difficultyLevel?: HomeworkLevel;
  /** Empty means the whole class. */
  assignedStudentIds: string[];
  lessonContentId?: string;
}

export type StudentNoteType = "general" | "positive" | "negative";
export interface StudentNote extends SyncedEntity {
  studentId: string;
  title: string;
  content: string;
  type: StudentNoteType;
  /** A moment, not a day. */
  date: string;
  /** Only on a general note that the teacher shares with the principal. */
  forPrincipal?: boolean;
}

export interface DailyNote extends SyncedEntity {
  classroomId: string;
  date: string;
  content: string;
}

export type StepNoteType =
  | "safety"
  | "planB"
  | "differentiation"
  | "praise"
  | "pause"
  | "rationale"
  | "misconception"
  | "assessment"
  | "preparation"
  | "sessionNote"
  | "background";
export interface StepNote {
  type: StepNoteType;
  text: string;
}
export interface MediaRef {
  assetId: string;
  caption: string;
  offlineReady?: boolean;
}
export interface TeachingStep {
  duration: number;
  title: string;
  description: string;
  notes: StepNote[];
  media: MediaRef[];
}
export interface HomeworkSuggestion {
  level: HomeworkLevel;
  text: string;
}
export type ExamQuestionType =
  "short_answer" | "multiple_choice" | "true_false" | "fill_blank" | "matching" | "descriptive";
export interface ExamSampleQuestion {
  type: ExamQuestionType;
  question: string;
  answer: string;
  options?: string[];
  answerNote?: string;
}
export interface LessonMedia {
  teacherVideos: MediaRef[];
  studentVideos: MediaRef[];
  worksheet: MediaRef[];
  examFile: MediaRef[];
  bookPage: MediaRef[];
  interactiveExam: MediaRef[];
}
type LessonSource = "index" | "package" | "bundled" | "local";

/** The part of a lesson that the teacher may edit; the official version is kept in `originalSnapshot`. */
export interface SessionContent {
  topic: string;
  section: number;
  source: LessonSource;
  pageStart: number;
  pageEnd: number;
  chapterNumber: number;
  difficulty: "easy" | "medium" | "hard";
  estimatedTime: number;
  isChapterEnd: boolean;
  isCalendarBound: boolean;
  calendarNote: string;
  sessionObjectives: string[];
  prerequisite: string;
  teacherMaterials: string[];
  studentMaterials: string[];
  teachingMethod: string;
  teachingSteps: TeachingStep[];
  teacherNotes: StepNote[];
  homeworkSuggestions: HomeworkSuggestion[];
  examSampleQuestions: ExamSampleQuestion[];
  media: LessonMedia;
}

export interface LessonContent extends SyncedEntity, SessionContent {
  grade: number;
  subjectId: string;
  planOrder: number;
  /** The teacher's own place of the topic; wins over `planOrder`. */
  teacherPlanOrder?: number;
  /** Whether the plan is on this device. */
  isPlanAvailable: boolean;
  /** False where nobody has written a plan yet. */
  isPlanPublished?: boolean;
  editsByTeacher?: boolean;
  originalSnapshot?: Partial<SessionContent>;
}

export interface Worksheet extends BaseEntity {
  grade: number;
  subjectId: string;
  chapterNumber: number;
  lessonContentId: string;
  title: string;
  fileUrl: string;
}

export interface ClassroomQuestion extends SyncedEntity {
  classroomId: string;
  studentId: string;
  subjectId: string;
  date: string;
  performanceLevel: PerformanceLevel;
  note?: string;
  score?: number;
}

export interface Exam extends SyncedEntity {
  classroomId: string;
  subjectId: string;
  date: string;
  title?: string;
  chapterNumbers?: number[];
  extraTypes?: string[];
  activityTypes?: string[];
  lessonContentIds?: string[];
  pageFrom?: number;
  pageTo?: number;
  /** What the results' `expectationLevels` rate, by the same keys and in the words of that day: lesson plans change. */
  objectives?: Record<string, RatedObjective>;
}

export interface RatedObjective {
  text: string;
  topic: string;
  chapterNumber: number;
}

export interface ExamResult extends SyncedEntity {
  examId: string;
  studentId: string;
  level: PerformanceLevel;
  note?: string;
  /** Keyed by lesson content id and objective index, joined with ":". */
  expectationLevels?: Record<string, PerformanceLevel>;
  score?: number;
}

export type ParentMessageType = "homework" | "absence" | "behavior" | "progress";
export interface ParentMessage extends SyncedEntity {
  classroomId: string;
  studentId: string;
  messageType: ParentMessageType;
  channel: "shad";
  content: string;
  generatedByAI: boolean;
  date: string;
}

export type SkipKind = "deferred" | "dropped" | "taught_already";
export interface SkippedTopic extends SyncedEntity {
  classroomId: string;
  subjectId: string;
  lessonContentId: string;
  kind: SkipKind;
  reason?: string;
}

export type AiResultType = "monthly_summary" | "descriptive_report";
export interface AiResult extends SyncedEntity {
  classroomId: string;
  studentId: string;
  type: AiResultType;
  content: string;
  monthKey?: string;
  subjectId?: string;
}

interface MergedSourceItem {
  subjectId: string;
  lessonContentId: string;
  lessonContentTitle: string;
}
export interface MergedPlanStep {
  duration: number;
  title: string;
  description: string;
  notes?: { type: string; text: string }[];
}
export interface MergedPlan {
  topic: string;
  specificObjectives: string[];
  teachingSteps?: MergedPlanStep[];
  summary: string;
  estimatedTime: number;
  /** Stand in place of the steps in early sessions. */
  teacherActivity?: string[];
  studentActivity?: string[];
}
export interface MergedSession extends SyncedEntity {
  classroomId: string;
  sourceItems: MergedSourceItem[];
  mergedPlan: MergedPlan;
  rationale: string;
  focusGuidance: string;
  isActive: boolean;
  confirmedAt: string;
}

export interface ParentMeeting extends SyncedEntity {
  classroomId: string;
  studentIds: string[];
  date: string;
  topic: string;
  outcome: string;
  followUp?: string;
  followUpDate?: string;
}

export type AssetType =
  "image" | "video" | "audio" | "pdf" | "external_video" | "external_audio" | "interactive";
export type AssetCacheStatus = "pending" | "downloading" | "complete" | "error" | "paused";
export type CacheScheduling = "proactive" | "lazy" | "bulk";
export interface AssetCacheEntry extends BaseEntity {
  hash: string;
  assetId: string;
  type: AssetType;
  status: AssetCacheStatus;
  localPath: string | null;
  bytesDownloaded: number;
  totalBytes: number;
  scheduling: CacheScheduling;
  lastAccessedAt: string;
  lastError: string | null;
}

/** One installed content section of a grade; its id is "g", the grade, "-s" and the section. */
export interface ContentPackage {
  id: string;
  grade: number;
  section: number;
  version: number;
  topicCount: number;
  installedAt: string;
}

/** A row of a table that nothing fills any more. */
export interface OfficialCurriculum {
  id: string;
  grade?: number;
  subjectId?: string;
}

export interface AppSettings extends BaseEntity, SyncSettings {
  theme: Theme;
  onboardingCompleted: boolean;
  activeClassroomId?: string;
  notificationsEnabled: boolean;
  lastBackupAt?: string;
  cloudBackupAt?: string;
  appVersion?: string;
  aiSensitiveDataConsent: boolean;
  progressAlertsEnabled: boolean;
  examAlertsEnabled: boolean;
  fontScale: number;
  contentSeedVersion: number;
  teacherPlanOrderMigratedAt?: string;
  planOrderScaleMigratedAt?: string;
  look?: Look;
  /** Of the account that this device is signed in to; "" once nobody knows which that is. */
  phone?: string;
  deviceId?: string;
  deviceToken?: string;
  teacherNameSyncedAt?: string;
  apiBaseUrl?: string;
  apiEndpoints?: string[];
  /** The day that the teacher closed last. */
  dayEndedDate?: string;
  /** The classrooms for which she closed it; absent means all. */
  dayEndedClassroomIds?: string[];
  progressCheckedDate?: string;
}
