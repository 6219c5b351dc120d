import { useEffect, useMemo, useState } from "react";
import { studentService } from "@/roster/student-service";
import type { Student } from "@/store/core/records";

const PAUSE_MS = 300;

/** The field shows each letter at once; the list follows when the typing pauses. */
export function useStudentSearch(students: Student[]) {
  const [query, setQuery] = useState("");
  const [settled, setSettled] = useState("");
  useEffect(() => {
    const timer = setTimeout(() => setSettled(query), PAUSE_MS);
    return () => clearTimeout(timer);
  }, [query]);
  const filtered = useMemo(() => studentService.filterStudents(students, settled), [students, settled]);
  return { query, setQuery, filtered, hasQuery: settled.trim() !== "" };
}
