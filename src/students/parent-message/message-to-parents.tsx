import { useState } from "react";
import { StudentPickerSheet } from "@/roster/student-picker-sheet";
import { ParentMessageSheet } from "./parent-message-sheet";

interface MessageToParentsProps {
  /** Whether a student is being picked. */
  open: boolean;
  onClose: () => void;
}

/** First the student, then the message. */
export function MessageToParents({ open, onClose }: MessageToParentsProps) {
  const [student, setStudent] = useState<{ id: string; name: string }>();
  const [isWriting, setWriting] = useState(false);
  return (
    <>
      <StudentPickerSheet
        open={open}
        title="پیام برای کدام دانش‌آموز؟"
        onClose={onClose}
        onSelect={(id, name) => {
          onClose();
          setStudent({ id, name });
          setWriting(true);
        }}
      />
      {student && (
        <ParentMessageSheet
          // The next student starts with a fresh sheet.
          key={student.id}
          open={isWriting}
          studentId={student.id}
          studentName={student.name}
          onClose={() => setWriting(false)}
        />
      )}
    </>
  );
}
