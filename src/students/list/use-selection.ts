import { useCallback, useMemo, useState } from "react";
import { studentService } from "@/roster/student-service";
import { useSheetClose } from "@/shell/controls/back-button";
import { useIdSelection } from "@/shell/controls/use-id-selection";
import type { Student } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";

/** The students whom the teacher ticks off to delete them together. */
export function useSelection(students: readonly Student[]) {
  const { start: startWith, toggle: toggleId, ...choice } = useIdSelection();
  const [step, setStep] = useState<"choosing" | "asking" | "deleting">("choosing");
  const [message, setMessage] = useState<string>();
  const isAsking = step !== "choosing";

  const start = useCallback(
    ({ id }: Student) => {
      setMessage(undefined);
      startWith(id);
    },
    [startWith],
  );
  const toggle = useCallback(({ id }: Student) => toggleId(id), [toggleId]);
  useSheetClose(choice.isOn && !isAsking, choice.stop);

  // Whom another tab has deleted meanwhile is no longer among them.
  const selected = useMemo(() => students.filter(({ id }) => choice.ids.has(id)), [students, choice.ids]);

  async function deleteAll() {
    setStep("deleting");
    const { deleted, failed } = await studentService.deleteStudents(selected.map(({ id }) => id));
    setStep("choosing");
    choice.stop();
    if (failed > 0) {
      setMessage(toPersianDigits(`${deleted} از ${deleted + failed} حذف شد؛ ${failed} نفر حذف نشدند`));
    }
  }

  return {
    ...choice,
    selected,
    message,
    start,
    toggle,
    isAsking,
    isDeleting: step === "deleting",
    ask: () => setStep("asking"),
    cancel: () => setStep((now) => (now === "deleting" ? now : "choosing")),
    deleteAll,
  };
}
