import { useLiveQuery } from "@/shell/use-live-query";
import { loadStudentEvidence, type StudentEvidence } from "./student-evidence";

/**
 * What is recorded about the student with this id, now and whenever more is. While another id is being read the
 * student before stays, so whoever writes takes the id from the evidence.
 */
export function useStudentEvidence(id: string) {
  const { data, ...state } = useLiveQuery(loadStudentEvidence, [id], {
    errorMessage: "خطا در بارگذاری اطلاعات دانش‌آموز",
    fingerprint,
  });
  return { evidence: data, ...state };
}

function fingerprint({ subjectMap, ...evidence }: StudentEvidence): string {
  return JSON.stringify([evidence, [...subjectMap.values()]]);
}
