import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { useOpeningCount } from "@/shell/controls/use-opening-count";
import { ParentMeetingForm } from "./parent-meeting-form";

interface ParentMeetingSheetProps {
  open: boolean;
  /** Chosen from the start; the meeting then belongs to this student's classroom. */
  presetStudentId?: string;
  onClose: () => void;
}

/** Records one meeting with parents. Every opening begins with an empty form. */
export function ParentMeetingSheet({ open, onClose, ...rest }: ParentMeetingSheetProps) {
  const opening = useOpeningCount(open);
  return (
    <ResponsiveSheet
      open={open}
      onClose={onClose}
      title="ثبت جلسه با اولیا"
      // A thumb that strays beside the sheet must not throw a written meeting away.
      closeOnBackdropClick={false}
    >
      <ParentMeetingForm
        key={`${opening} ${rest.presetStudentId}`}
        isShown={open}
        onDone={onClose}
        {...rest}
      />
    </ResponsiveSheet>
  );
}
