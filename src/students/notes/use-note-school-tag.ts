import { useEffect, useSyncExternalStore } from "react";
import {
  categoryOn,
  getSharesState,
  refreshShares,
  serverScopeOf,
  subscribeShares,
} from "@/school/link/shares";
import { useLiveQuery } from "@/shell/use-live-query";
import { repositories } from "@/store/repositories/repositories";
import { classroomSchoolLinkOf, isSchoolLinkActive } from "@/store/rules/school-link";

interface NoteSchoolTag {
  /** The student's classroom is linked to a school. */
  linked: boolean;
  /** The school receives the notes of this classroom. */
  notesOn: boolean;
}

/** Whether a note about this student can reach a school, and whether it does. */
export function useNoteSchoolTag(studentId: string | undefined): NoteSchoolTag {
  const { data: linkId } = useLiveQuery(activeLinkOf, [studentId]);
  const shares = useSyncExternalStore(subscribeShares, getSharesState);
  const { server } = shares;

  useEffect(() => {
    if (linkId && !server) void refreshShares();
  }, [linkId, server]);

  if (!linkId) return { linked: false, notesOn: false };
  return { linked: true, notesOn: categoryOn(serverScopeOf(shares, linkId), "notes") };
}

async function activeLinkOf(studentId: string | undefined): Promise<string | undefined> {
  if (!studentId) return undefined;
  const student = await repositories.student.getById(studentId);
  const classroom = student && (await repositories.classroom.getById(student.classroomId));
  const link = classroomSchoolLinkOf(classroom);
  return isSchoolLinkActive(link) ? link?.linkId : undefined;
}
