import { useState } from "react";
import { Button } from "@/shell/controls/button";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { useOpeningCount } from "@/shell/controls/use-opening-count";
import type { HomeworkInput, HomeworkWithSubject } from "../homework-service";
import { startEntry } from "./homework-entry";
import { ManualHomeworkForm } from "./manual-homework-form";
import { SmartHomeworkForm } from "./smart-homework-form";

interface HomeworkFormSheetProps {
  open: boolean;
  onClose: () => void;
  /** A subject that the caller has fixed. */
  preselectedSubjectId?: string;
  preselectedSubjectName?: string;
  homeworkToEdit?: HomeworkWithSubject;
  /** Both from the caller's write, such as `useCreateHomework`. */
  isSubmitting: boolean;
  error: string | undefined;
  /** The caller stores the values and closes the sheet. The topic is the one that the homework was taken from. */
  onSubmit: (values: HomeworkInput, lessonContentId?: string) => void;
}

/** Where the teacher writes or corrects one homework. Each opening starts anew, without the last one's text and error. */
export function HomeworkFormSheet(props: HomeworkFormSheetProps) {
  return <OneOpening key={useOpeningCount(props.open)} {...props} />;
}

function OneOpening({
  open,
  onClose,
  preselectedSubjectId,
  preselectedSubjectName,
  homeworkToEdit,
  isSubmitting,
  error,
  onSubmit,
}: HomeworkFormSheetProps) {
  const [entry, setEntry] = useState(() => startEntry(preselectedSubjectId, homeworkToEdit));
  const [isSmart, setSmart] = useState(!homeworkToEdit);
  const [wasHandedOver, setHandedOver] = useState(false);
  const title = homeworkToEdit ? "ویرایش تکلیف" : "ثبت تکلیف";
  const form = {
    entry,
    onEntry: setEntry,
    hasFixedSubject: preselectedSubjectId !== undefined || homeworkToEdit !== undefined,
    isSubmitting,
    error: wasHandedOver ? error : undefined,
    onSubmit: (values: HomeworkInput, lessonContentId?: string) => {
      setHandedOver(true);
      onSubmit({ ...values, description: homeworkToEdit?.description }, lessonContentId);
    },
  };

  return (
    <ResponsiveSheet
      open={open}
      onClose={() => isSubmitting || onClose()}
      title={preselectedSubjectName ? `${title} — ${preselectedSubjectName}` : title}
      // A thumb that strays beside the sheet must not throw written words away, nor a draft.
      closeOnBackdropClick={entry.text === homeworkToEdit?.title}
      bodyClassName="grid grid-cols-1 gap-4"
    >
      {!homeworkToEdit && (
        <Button variant="text" className="justify-self-start text-sm" onClick={() => setSmart(!isSmart)}>
          {isSmart ? "ثبت دستی بدون پیشنهاد" : "بازگشت به حالت هوشمند"}
        </Button>
      )}
      {isSmart ? (
        <SmartHomeworkForm {...form} />
      ) : (
        <ManualHomeworkForm {...form} homeworkToEdit={homeworkToEdit} />
      )}
    </ResponsiveSheet>
  );
}
