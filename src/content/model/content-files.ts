import type { LessonContent, SessionContent } from "@/store/core/records";

/** What the server publishes of a grade, and what phones read. */

export interface ManifestPackage {
  section: number;
  version: number;
  topicCount: number;
  sizeBytes: number;
}

export interface ContentManifest {
  packages: ManifestPackage[];
  /** Where the grade's syllabus is, and the SHA-256 of that file. */
  index?: { url: string; checksum: string };
  /** The section of this month; there is none while the schools are closed. */
  currentSection?: number;
}

export interface DownloadTicket {
  url: string;
  checksum: string;
  version: number;
}

type Place = Pick<LessonContent, "id" | "grade" | "subjectId" | "planOrder">;

/** One line of the syllabus. */
export type IndexTopic = Place &
  Pick<SessionContent, "section" | "topic" | "chapterNumber" | "pageStart" | "pageEnd"> &
  Partial<Pick<SessionContent, "isChapterEnd" | "isCalendarBound" | "calendarNote">> &
  Pick<LessonContent, "isPlanPublished">;

export interface ContentIndexFile {
  grade: number;
  topics: IndexTopic[];
}

/** A topic with its plan. When it was written and changed is left to the device that installs it. */
export type PackageTopic = Place & Pick<LessonContent, "isPlanAvailable"> & SessionContent;

export interface ContentPackageFile {
  grade: number;
  section: number;
  topics: PackageTopic[];
}
