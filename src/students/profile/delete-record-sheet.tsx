import { useState } from "react";
import { Button } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import type { Refusal } from "./profile-writes";

interface DeleteQuestionProps {
  /** Names the record to the teacher. */
  name: string | undefined;
  onClose: () => void;
  onConfirm: () => Promise<Refusal>;
}

/** Asks before a record is deleted, and stays to say so when it could not be. */
export function DeleteRecordSheet({
  open,
  title = "حذف رکورد",
  ...question
}: DeleteQuestionProps & { open: boolean; title?: string }) {
  return (
    <ResponsiveSheet open={open} onClose={question.onClose} title={title} maxWidthClass="max-w-sm">
      <DeleteQuestion {...question} />
    </ResponsiveSheet>
  );
}

function DeleteQuestion({ name, onClose, onConfirm }: DeleteQuestionProps) {
  const [isDeleting, setDeleting] = useState(false);
  const [refusal, setRefusal] = useState<Refusal>();

  async function confirm() {
    setDeleting(true);
    const answer = await onConfirm();
    setDeleting(false);
    setRefusal(answer);
    if (!answer) onClose();
  }

  return (
    <div className="grid gap-2">
      <p className="wrap-anywhere pb-2">«{name}» حذف می‌شود. آیا مطمئنید؟</p>
      {refusal && <ActionError>{refusal}</ActionError>}
      <Button variant="destructive" size="lg" busy={isDeleting} onClick={() => void confirm()}>
        حذف
      </Button>
      <Button variant="secondary" size="lg" onClick={onClose}>
        انصراف
      </Button>
    </div>
  );
}
