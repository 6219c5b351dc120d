import { useCallback, useEffect, useRef, useState } from "react";
import { loadStudentEvidence, type StudentEvidence } from "./student-evidence";

const NOT_FOUND = "دانش‌آموز یافت نشد";

interface EvidenceState {
  evidence?: StudentEvidence;
  isLoading: boolean;
  error?: string;
}

/**
 * What is recorded about the student with this id. While another id is being read the student before stays, so
 * whoever writes takes the id from the evidence.
 */
export function useStudentEvidence(id: string): EvidenceState & { refetch: () => void } {
  const [state, setState] = useState<EvidenceState>({ isLoading: true });
  const wantedId = useRef(id);
  const newestLoad = useRef(0);

  const load = useCallback(async () => {
    const turn = ++newestLoad.current;
    const outcome = await read(wantedId.current);
    if (turn === newestLoad.current) setState({ ...outcome, isLoading: false });
  }, []);

  useEffect(() => {
    wantedId.current = id;
    void load();
    return () => {
      newestLoad.current++;
    };
  }, [id, load]);

  const refetch = useCallback(() => {
    setState((shown) => ({ ...shown, isLoading: true }));
    void load();
  }, [load]);

  return { ...state, refetch };
}

async function read(id: string): Promise<Omit<EvidenceState, "isLoading">> {
  if (!id) return { error: NOT_FOUND };
  try {
    const evidence = await loadStudentEvidence(id);
    return evidence ? { evidence } : { error: NOT_FOUND };
  } catch {
    return { error: "خطا در بارگذاری اطلاعات دانش‌آموز" };
  }
}
