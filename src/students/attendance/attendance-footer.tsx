import { Button } from "@/shell/controls/button";
import { Notice } from "@/shell/controls/notice";
import type { AttendanceDaySnapshot } from "./attendance-day";

interface AttendanceFooterProps extends Pick<AttendanceDaySnapshot, "sessionMode" | "isSaving"> {
  onSave: () => void;
}

/** Saves a new day; of a stored one it says that nothing is left to save. */
export function AttendanceFooter({ sessionMode, isSaving, onSave }: AttendanceFooterProps) {
  if (sessionMode === "existing") {
    return (
      <Notice tone="success" role="status" className="tall-14 items-center text-center">
        ✓ تغییرات آنی ذخیره می‌شوند
      </Notice>
    );
  }
  return (
    <Button size="lg" busy={isSaving} onClick={onSave} className="w-full">
      {isSaving ? "در حال ثبت..." : "ثبت حضور و غیاب"}
    </Button>
  );
}
