import { Trash2 } from "lucide-react";
import { useEffect, useState } from "react";
import { Button } from "@/shell/controls/button";
import { Notice } from "@/shell/controls/notice";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { TextField } from "@/shell/controls/text-field";
import { useWrite } from "@/shell/use-write";
import type { Classroom } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import { classroomSchoolLinkOf, isSchoolLinkActive } from "@/store/rules/school-link";
import {
  type ClassroomDeletePreview,
  classroomDeletePreview,
  deleteClassroom,
  deleteErrorText,
  isNameConfirmed,
  RESTORE_DAYS,
} from "./classroom-deletion";

const NOUNS: readonly [keyof ClassroomDeletePreview, string][] = [
  ["students", "دانش‌آموز"],
  ["attendanceDays", "روز حضور"],
  ["lessonRecords", "جلسه‌ی تدریس"],
  ["exams", "آزمون"],
  ["questions", "پرسش کلاسی"],
  ["notes", "یادداشت دانش‌آموز"],
  ["homework", "تکلیف"],
  ["messages", "پیام به اولیا"],
  ["meetings", "جلسه‌ی اولیا"],
];

interface DeleteClassroomSheetProps {
  open: boolean;
  classroom: Classroom;
  onClose: () => void;
}

export function DeleteClassroomSheet({ open, ...rest }: DeleteClassroomSheetProps) {
  return (
    <ResponsiveSheet open={open} onClose={rest.onClose} title="حذف کلاس">
      <DeleteClassroom {...rest} />
    </ResponsiveSheet>
  );
}

function DeleteClassroom({ classroom, onClose }: Omit<DeleteClassroomSheetProps, "open">) {
  const preview = usePreview(classroom.id);
  const [typed, setTyped] = useState("");
  const { isBusy, error, run, clearError } = useWrite();
  const isLinked = isSchoolLinkActive(classroomSchoolLinkOf(classroom));

  return (
    <form
      className="grid gap-4"
      onSubmit={async (event) => {
        event.preventDefault();
        if (!isNameConfirmed(typed, classroom.name)) return;
        if (await run(() => deleteClassroom(classroom.id, typed), deleteErrorText)) onClose();
      }}
    >
      <div className="flex items-center gap-3">
        <span className="avatar-chip size-11 bg-destructive-tint text-destructive-foreground">
          <Trash2 aria-hidden />
        </span>
        <div className="min-w-0 flex-1">
          <p className="wrap-anywhere font-semibold">«{classroom.name}» حذف شود؟</p>
          <p className="text-muted-foreground text-sm">{preview ? contentsOf(preview) : "در حال شمردن…"}</p>
        </div>
      </div>
      {isLinked ? (
        <Notice tone="info">
          این کلاس از طرف مدرسه است. اول در بخش مدرسه‌ی همین صفحه «قطع پیوند» را بزن؛ بعد می‌توانی کلاس را حذف
          کنی. قطع پیوند چیزی را پاک نمی‌کند.
        </Notice>
      ) : (
        <>
          <div className="grid gap-1.5 text-sm leading-[1.9]">
            <p>
              همه‌ی این‌ها {toPersianDigits(RESTORE_DAYS)} روز در «کلاس‌های حذف‌شده» می‌ماند و می‌توانی برش گردانی؛
              بعد از آن برای همیشه پاک می‌شود.
            </p>
            <p>روی دستگاه‌های دیگرت که با همین شماره وارد شده‌اند هم حذف می‌شود.</p>
          </div>
          <TextField
            label={`برای تأیید، نام کلاس را بنویس: ${classroom.name}`}
            value={typed}
            error={error}
            onChange={(event) => {
              setTyped(event.target.value);
              clearError();
            }}
          />
        </>
      )}
      <div className="grid grid-cols-2 gap-2">
        <Button
          variant="secondary"
          disabled={isBusy}
          onClick={onClose}
          className={isLinked ? "col-span-2" : ""}
        >
          انصراف
        </Button>
        {!isLinked && (
          <Button
            type="submit"
            variant="destructive"
            busy={isBusy}
            disabled={!isNameConfirmed(typed, classroom.name)}
          >
            حذف کلاس
          </Button>
        )}
      </div>
    </form>
  );
}

/** Read once: live counts would fall to nothing while the classroom is being deleted. */
function usePreview(classroomId: string): ClassroomDeletePreview | undefined {
  const [preview, setPreview] = useState<ClassroomDeletePreview>();
  useEffect(() => {
    let isOpen = true;
    // She can decide without the counts.
    classroomDeletePreview(classroomId).then(
      (counts) => isOpen && setPreview(counts),
      () => undefined,
    );
    return () => {
      isOpen = false;
    };
  }, [classroomId]);
  return preview;
}

function contentsOf(preview: ClassroomDeletePreview): string {
  const parts = NOUNS.flatMap(([kind, noun]) =>
    preview[kind] ? [`${toPersianDigits(preview[kind])} ${noun}`] : [],
  );
  return parts.join("، ") || "هنوز دانش‌آموز و سابقه‌ای ندارد";
}
