import { Button } from "@/shell/controls/button";
import type { AttendanceDaySnapshot } from "./attendance-day";

interface AttendanceFooterProps extends Pick<AttendanceDaySnapshot, "sessionMode" | "isSaving"> {
  onSave: () => void;
}

/** Saves a new day; of a stored one it says that nothing is left to save. */
export function AttendanceFooter({ sessionMode, isSaving, onSave }: AttendanceFooterProps) {
  if (sessionMode === "existing") {
    return (
      <p
        role="status"
        className="banner tall-14 items-center justify-center bg-success-tint text-success-foreground"
      >
        ✓ تغییرات آنی ذخیره می‌شوند
      </p>
    );
  }
  return (
    <Button size="lg" busy={isSaving} onClick={onSave} className="w-full">
      {isSaving ? "در حال ثبت..." : "ثبت حضور و غیاب"}
    </Button>
  );
}
