import { MEDIA_BASE_URL } from "@/worker/cache-names";
import { DexieAiResultRepository } from "./ai-result-repository";
import { DexieAssetCacheEntryRepository } from "./asset-cache-entry-repository";
import { AssetRegistry } from "./asset-registry";
import { DexieAttendanceRepository } from "./attendance-repository";
import { DexieClassroomQuestionRepository } from "./classroom-question-repository";
import { DexieClassroomRepository } from "./classroom-repository";
import { DexieDailyNoteRepository } from "./daily-note-repository";
import { DexieExamRepository } from "./exam-repository";
import { DexieExamResultRepository } from "./exam-result-repository";
import { DexieHomeworkRepository } from "./homework-repository";
import { DexieLessonContentRepository } from "./lesson-content-repository";
import { DexieLessonRecordRepository } from "./lesson-record-repository";
import { DexieMergedSessionRepository } from "./merged-session-repository";
import { DexieParentMeetingRepository } from "./parent-meeting-repository";
import { DexieParentMessageRepository } from "./parent-message-repository";
import { DexieAppSettingsRepository } from "./settings-repository";
import { DexieSkippedTopicRepository } from "./skipped-topic-repository";
import { studentHistory } from "./student-history";
import { DexieStudentNoteRepository } from "./student-note-repository";
import { DexieStudentRepository } from "./student-repository";
import { DexieSubjectRepository } from "./subject-repository";
import { DexieTeacherRepository } from "./teacher-repository";
import { DexieTeachingProgressRepository } from "./teaching-progress-repository";
import { DexieWeeklyScheduleRepository } from "./weekly-schedule-repository";
import { DexieWorksheetRepository } from "./worksheet-repository";

/** The one door through which screens and services read and write records. */
export const repositories = {
  aiResult: new DexieAiResultRepository(),
  appSettings: new DexieAppSettingsRepository(),
  assetCacheEntry: new DexieAssetCacheEntryRepository(),
  assetRegistry: new AssetRegistry(
    import.meta.env.NEXT_PUBLIC_ASSET_REGISTRY_URL || (MEDIA_BASE_URL && `${MEDIA_BASE_URL}/registry.json`),
  ),
  attendance: new DexieAttendanceRepository(),
  classroom: new DexieClassroomRepository(),
  classroomQuestion: new DexieClassroomQuestionRepository(),
  dailyNote: new DexieDailyNoteRepository(),
  exam: new DexieExamRepository(),
  examResult: new DexieExamResultRepository(),
  homework: new DexieHomeworkRepository(),
  lessonContent: new DexieLessonContentRepository(),
  lessonRecord: new DexieLessonRecordRepository(),
  mergedSession: new DexieMergedSessionRepository(),
  parentMessage: new DexieParentMessageRepository(),
  parentMeeting: new DexieParentMeetingRepository(),
  skippedTopic: new DexieSkippedTopicRepository(),
  studentNote: new DexieStudentNoteRepository(),
  student: new DexieStudentRepository(),
  studentHistory,
  subject: new DexieSubjectRepository(),
  teacher: new DexieTeacherRepository(),
  teachingProgress: new DexieTeachingProgressRepository(),
  weeklySchedule: new DexieWeeklyScheduleRepository(),
  worksheet: new DexieWorksheetRepository(),
};
