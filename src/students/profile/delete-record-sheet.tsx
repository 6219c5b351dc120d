import { useState } from "react";
import { Button } from "@/shell/controls/button";
import { FieldError } from "@/shell/controls/field";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import type { Refusal } from "./profile-writes";

interface DeleteRecordSheetProps {
  open: boolean;
  title?: string;
  /** Names the record to the teacher. */
  name?: string;
  onClose: () => void;
  onConfirm: () => Promise<Refusal>;
}

/** Asks before a record is deleted, and stays to say so when it could not be. */
export function DeleteRecordSheet({
  open,
  title = "حذف رکورد",
  name,
  onClose,
  onConfirm,
}: DeleteRecordSheetProps) {
  const [isDeleting, setDeleting] = useState(false);
  const [refusal, setRefusal] = useState<Refusal>();

  function close() {
    setRefusal(undefined);
    onClose();
  }

  async function confirm() {
    setDeleting(true);
    const answer = await onConfirm();
    setDeleting(false);
    if (answer) setRefusal(answer);
    else close();
  }

  return (
    <ResponsiveSheet open={open} onClose={close} title={title} maxWidthClass="max-w-sm">
      <div className="grid gap-2">
        <p className="wrap-anywhere pb-2">«{name}» حذف می‌شود. آیا مطمئنید؟</p>
        {refusal && (
          <div role="alert">
            <FieldError>{refusal}</FieldError>
          </div>
        )}
        <Button variant="destructive" size="lg" busy={isDeleting} onClick={() => void confirm()}>
          حذف
        </Button>
        <Button variant="secondary" size="lg" onClick={close}>
          انصراف
        </Button>
      </div>
    </ResponsiveSheet>
  );
}
