import { AcademicYear } from "@/shell/controls/academic-year";
import { Button } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { useWrite } from "@/shell/use-write";
import type { Classroom } from "@/store/core/records";
import { unarchiveClassroom } from "../new-year/run-new-year";

interface UnarchiveSheetProps {
  /** Open while there is one. */
  classroom: Classroom | undefined;
  onClose: () => void;
}

export function UnarchiveSheet({ classroom, onClose }: UnarchiveSheetProps) {
  return (
    <ResponsiveSheet open={classroom !== undefined} onClose={onClose} title="برگرداندن از بایگانی">
      {classroom && <Unarchive key={classroom.id} classroom={classroom} onClose={onClose} />}
    </ResponsiveSheet>
  );
}

function Unarchive({ classroom, onClose }: { classroom: Classroom; onClose: () => void }) {
  const { isBusy, error, run } = useWrite();
  return (
    <div className="grid gap-4">
      <p className="wrap-anywhere leading-[1.9]">
        «{classroom.name}» (<AcademicYear>{classroom.academicYear}</AcademicYear>) دوباره کلاس جاری می‌شود و
        می‌توانی در آن ثبت کنی. کلاس تازه‌ای که جادوی سال تازه از آن ساخته بود هم سر جایش می‌ماند.
      </p>
      {error && <ActionError>{error}</ActionError>}
      <Button
        busy={isBusy}
        onClick={async () => {
          const isBack = await run(
            () => unarchiveClassroom(classroom.id),
            () => "برگرداندن ناموفق بود — دوباره تلاش کن",
          );
          if (isBack) onClose();
        }}
      >
        برگرداندن
      </Button>
      <Button variant="quiet" onClick={onClose}>
        نه، بایگانی بماند
      </Button>
    </div>
  );
}
