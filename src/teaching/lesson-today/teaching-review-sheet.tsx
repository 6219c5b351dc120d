import { useState } from "react";
import { Link } from "wouter";
import { linkTo } from "@/shell/addresses";
import { Button, buttonClass } from "@/shell/controls/button";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { toPersianDigits } from "@/store/rules/digits";
import type { TeachingReviewEntry, TeachingReviewSession } from "./teaching-review";

interface TeachingReviewSheetProps {
  /** Absent while the sheet is closed. */
  entry: TeachingReviewEntry | undefined;
  isUndoing: boolean;
  onClose: () => void;
  onUndo: (session: TeachingReviewSession) => void;
}

/** The day's sessions of one subject. */
export function TeachingReviewSheet({ entry, isUndoing, onClose, onUndo }: TeachingReviewSheetProps) {
  return (
    <ResponsiveSheet
      open={entry !== undefined}
      onClose={onClose}
      title={entry && `مرور تدریس ${entry.subjectName}`}
    >
      {entry && <Sessions entry={entry} isUndoing={isUndoing} onUndo={onUndo} />}
    </ResponsiveSheet>
  );
}

interface SessionsProps {
  entry: TeachingReviewEntry;
  isUndoing: boolean;
  onUndo: (session: TeachingReviewSession) => void;
}

function Sessions({ entry, isUndoing, onUndo }: SessionsProps) {
  const { sessions, recordedAt, homeworkIds } = entry;
  const [askedId, setAskedId] = useState<string>();
  const isRepeat = sessions.length > 1;
  return (
    <div className="grid gap-4">
      <p className="flex flex-wrap gap-x-4 text-muted-foreground text-sm empty:hidden">
        {isRepeat && <span>{toPersianDigits(sessions.length)} جلسه امروز</span>}
        {recordedAt && <span>آخرین ثبت: ساعت {recordedAt}</span>}
      </p>
      {sessions.map((session, place) => (
        <section key={session.recordId} className="grid gap-2 border-line border-t pt-3">
          <header className="flex flex-wrap items-baseline justify-between gap-2">
            <h3 className="font-bold">
              {isRepeat ? `جلسه‌ی ${toPersianDigits(place + 1)}` : "مباحث این جلسه"}
            </h3>
            {session.recordedAt && (
              <span className="text-muted-foreground text-sm">ساعت {session.recordedAt}</span>
            )}
          </header>
          {session.topics.length > 0 ? (
            <ul className="wrap-anywhere grid list-disc gap-1 ps-5">
              {session.topics.map((topic) => (
                <li key={topic}>{toPersianDigits(topic)}</li>
              ))}
            </ul>
          ) : (
            <p className="text-muted-foreground text-sm">مبحثی برای این جلسه ذخیره نشده است.</p>
          )}
          {session.homeworkIds.length > 0 && (
            <p className="flex gap-3 text-sm">
              {toPersianDigits(session.homeworkIds.length)} تکلیف ثبت شد
              <Link href={linkTo("/reports/homework")} className={buttonClass({ variant: "text" })}>
                مشاهده
              </Link>
            </p>
          )}
          {askedId === session.recordId ? (
            <div className="grid gap-3 rounded-md bg-muted p-4">
              <p>{undoQuestion(session.ownHomeworkIds.length)}</p>
              <div className="grid grid-cols-2 gap-2">
                <Button variant="destructive" disabled={isUndoing} onClick={() => onUndo(session)}>
                  بله، برگردان
                </Button>
                <Button variant="outline" disabled={isUndoing} onClick={() => setAskedId(undefined)}>
                  انصراف
                </Button>
              </div>
            </div>
          ) : (
            <Button
              variant="secondary"
              size="sm"
              className="justify-self-start"
              disabled={isUndoing}
              onClick={() => setAskedId(session.recordId)}
            >
              بازگشت این جلسه
            </Button>
          )}
        </section>
      ))}
      {isRepeat && homeworkIds.length > 0 && (
        <p className="text-muted-foreground text-sm">
          جمعاً {toPersianDigits(homeworkIds.length)} تکلیف امروز ثبت شده است.
        </p>
      )}
    </div>
  );
}

function undoQuestion(homeworkCount: number): string {
  if (homeworkCount === 0) return "ثبت تدریس حذف می‌شود";
  const homework = homeworkCount > 1 ? `${toPersianDigits(homeworkCount)} تکلیف` : "تکلیف";
  return `ثبت تدریس حذف می‌شود و ${homework} ثبت‌شده‌ی همین جلسه هم پاک می‌شود`;
}
