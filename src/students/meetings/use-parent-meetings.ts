import { getActiveClassroomId } from "@/shell/classroom/active-classroom";
import { useLiveStore } from "@/shell/use-live-store";
import { useToday } from "@/shell/use-today";
import { createLiveQueryStore } from "@/store/core/live-query-store";
import type { ParentMeeting } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { fullNameOf } from "@/store/rules/student-names";
import { buildMeetingSuggestions, type MeetingSuggestionResult } from "./meeting-suggestions";

/** A meeting with the names of its students, "—" for one who was deleted. */
export interface NamedMeeting extends ParentMeeting {
  studentNames: string[];
}

const meetingsStore = createLiveQueryStore<readonly NamedMeeting[]>({
  async fetch() {
    const classroomId = await getActiveClassroomId();
    if (!classroomId) return [];
    const meetings = await repositories.parentMeeting.getByClassroom(classroomId);
    const ids = [...new Set(meetings.flatMap(({ studentIds }) => studentIds))];
    const students = await Promise.all(ids.map((id) => repositories.student.getById(id)));
    const names = new Map(
      students.flatMap((student) => (student ? [[student.id, fullNameOf(student)] as const] : [])),
    );
    return meetings.map((meeting) => ({
      ...meeting,
      studentNames: meeting.studentIds.map((id) => names.get(id) ?? "—"),
    }));
  },
  fallback: [],
  fingerprint: JSON.stringify,
  errorMessage: "خطا در بارگذاری جلسات",
});

const suggestionsStore = createLiveQueryStore<MeetingSuggestionResult>({
  async fetch() {
    const classroomId = await getActiveClassroomId();
    return classroomId ? buildMeetingSuggestions(classroomId) : { status: "empty-class", suggestions: [] };
  },
  fallback: { status: "sparse", suggestions: [] },
  fingerprint: JSON.stringify,
});

/** The active classroom's meetings, the newest first. */
export function useParentMeetings() {
  const { data: meetings, isLoading, error } = useLiveStore(meetingsStore);
  return { meetings, isLoading, error, removeMeeting: (id: string) => repositories.parentMeeting.delete(id) };
}

export function useMeetingSuggestions() {
  const { data: result, isLoading } = useLiveStore(suggestionsStore, useToday());
  return { result, isLoading };
}
