import type { LessonMedia, MediaRef } from "@/store/core/records";

export function emptyMedia(): LessonMedia {
  return {
    teacherVideos: [],
    studentVideos: [],
    worksheet: [],
    examFile: [],
    bookPage: [],
    interactiveExam: [],
  };
}

/** Those that name a file. Whoever shows media takes them from here; a reverted topic may have no list at all. */
export function filterValidMediaRefs(refs: readonly MediaRef[] | null | undefined): MediaRef[] {
  return (refs ?? []).filter(({ assetId }) => typeof assetId === "string" && assetId.trim() !== "");
}
