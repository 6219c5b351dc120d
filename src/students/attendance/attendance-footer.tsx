import { useLayoutEffect, useRef } from "react";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { Notice } from "@/shell/controls/notice";
import type { AttendanceDaySnapshot } from "./attendance-day";

interface AttendanceFooterProps
  extends Pick<AttendanceDaySnapshot, "sessionMode" | "isSaving" | "hasWriteFailed"> {
  onSave: () => void;
}

/** Saves a new day; of a stored one it says that nothing is left to save, unless the last change couldn't be stored. */
export function AttendanceFooter({ sessionMode, isSaving, hasWriteFailed, onSave }: AttendanceFooterProps) {
  const isStored = sessionMode === "existing";
  const message = useRef<HTMLDivElement>(null);
  const wasStored = useRef(isStored);
  useLayoutEffect(() => {
    // The pressed button has gone, and the next Tab would begin at the top of the page.
    const isFocusLost = document.activeElement === document.body;
    if (isStored && !wasStored.current && isFocusLost) message.current?.focus({ preventScroll: true });
    wasStored.current = isStored;
  }, [isStored]);
  return (
    <div className="grid">
      {/* Stands there before its message: many screen readers speak only what changes in it. */}
      <div ref={message} role="status" tabIndex={-1} className="rounded-md">
        {isStored && (
          <Notice
            tone="success"
            className={cn("tall-14 items-center text-center", hasWriteFailed && "invisible")}
          >
            ✓ تغییرات آنی ذخیره می‌شوند
          </Notice>
        )}
      </div>
      {!isStored && (
        <Button size="lg" busy={isSaving} onClick={onSave}>
          {isSaving ? "در حال ثبت..." : "ثبت حضور و غیاب"}
        </Button>
      )}
    </div>
  );
}
