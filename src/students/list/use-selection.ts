import { useCallback, useMemo, useState } from "react";
import { studentService } from "@/roster/student-service";
import { useSheetClose } from "@/shell/controls/back-button";
import type { Student } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";

const NOBODY: ReadonlySet<string> = new Set();

/** The students whom the teacher ticks off to delete them together. */
export function useSelection(students: readonly Student[]) {
  const [chosen, setChosen] = useState<ReadonlySet<string>>();
  const [step, setStep] = useState<"choosing" | "asking" | "deleting">("choosing");
  const [message, setMessage] = useState<string>();
  const isOn = chosen !== undefined;
  const isAsking = step !== "choosing";

  const start = useCallback((student: Student) => {
    setMessage(undefined);
    setChosen(new Set([student.id]));
  }, []);
  const toggle = useCallback((student: Student) => {
    setChosen((before = NOBODY) => {
      const after = new Set(before);
      if (!after.delete(student.id)) after.add(student.id);
      return after;
    });
  }, []);
  const stop = () => setChosen(undefined);
  useSheetClose(isOn && !isAsking, stop);

  // Whom another tab has deleted meanwhile is no longer among them.
  const selected = useMemo(() => students.filter(({ id }) => chosen?.has(id)), [students, chosen]);

  async function deleteAll() {
    setStep("deleting");
    const { deleted, failed } = await studentService.deleteStudents(selected.map(({ id }) => id));
    setStep("choosing");
    stop();
    if (failed > 0) {
      setMessage(toPersianDigits(`${deleted} از ${deleted + failed} حذف شد؛ ${failed} نفر حذف نشدند`));
    }
  }

  return {
    isOn,
    ids: chosen ?? NOBODY,
    selected,
    message,
    start,
    toggle,
    stop,
    /** Ticks all of the shown students, or nobody where all of them are ticked. */
    toggleAll(shown: readonly Student[], isAllSelected: boolean) {
      setChosen(isAllSelected ? NOBODY : new Set([...(chosen ?? NOBODY), ...shown.map(({ id }) => id)]));
    },
    isAsking,
    isDeleting: step === "deleting",
    ask: () => setStep("asking"),
    cancel: () => setStep((now) => (now === "deleting" ? now : "choosing")),
    deleteAll,
  };
}
