import { Clock, ThumbsDown, ThumbsUp, UserX } from "lucide-react";
import type { ReactNode } from "react";
import { cn } from "@/shell/controls/cn";
import { getPerformanceLabel, LEVEL_MAP, LEVELS } from "@/shell/controls/performance-levels";
import { useLiveQuery } from "@/shell/use-live-query";
import { repositories } from "@/store/repositories/repositories";
import { formatDateShort } from "@/store/rules/dates";
import { toPersianDigits } from "@/store/rules/digits";
import { formatScore, scoreStats } from "@/store/rules/scores";
import type { LevelDistribution, OralRow, StudentMonthReport } from "./student-month-report";

/** What was recorded in the month. Only behaviour is worth a word when there is none. */
export function StudentMonthCards({ report }: { report: StudentMonthReport }) {
  const { oralParticipation, exams, attendance, behavior, teacherNotes } = report;
  return (
    <>
      {oralParticipation.length > 0 && (
        <MonthCard title="مشارکت شفاهی">
          <ul className="grid gap-4">
            {oralParticipation.map((row) => (
              <li key={row.subjectId} className="grid gap-1.5">
                <div className="flex items-baseline justify-between gap-3">
                  <b className="wrap-anywhere min-w-0 font-semibold">{row.subjectName}</b>
                  <span className="flex-none text-muted-foreground text-sm">
                    {toPersianDigits(row.total)} بار
                  </span>
                </div>
                {row.scores ? (
                  <OralScoresLine total={row.total} scores={row.scores} />
                ) : (
                  <LevelCounts distribution={row.distribution} />
                )}
              </li>
            ))}
          </ul>
        </MonthCard>
      )}
      {exams.length > 0 && (
        <MonthCard title="آزمون‌های کتبی">
          <ExamRows exams={exams} />
        </MonthCard>
      )}
      {attendance.absences + attendance.lateCount > 0 && (
        <MonthCard title="حضور و غیاب">
          <p className="flex flex-wrap gap-x-6 gap-y-1">
            <Count icon={<UserX aria-hidden className="text-destructive-foreground" />}>
              {attendance.absences} غیبت
            </Count>
            <Count icon={<Clock aria-hidden className="text-warning-foreground" />}>
              {attendance.lateCount} تأخیر
            </Count>
          </p>
        </MonthCard>
      )}
      <MonthCard title="رفتار">
        <p className="flex flex-wrap gap-x-6 gap-y-1">
          <Count icon={<ThumbsUp aria-hidden className="text-success-foreground" />}>
            {behavior.positiveCount} مثبت
          </Count>
          <Count icon={<ThumbsDown aria-hidden className="text-warning-foreground" />}>
            {behavior.negativeCount} منفی
          </Count>
        </p>
        {behavior.positiveCount + behavior.negativeCount === 0 && (
          <p className="text-muted-foreground text-sm">رفتاری در این ماه ثبت نشده</p>
        )}
      </MonthCard>
      {teacherNotes.length > 0 && (
        <MonthCard title="یادداشت‌های معلم">
          <ul className="grid list-disc gap-1.5 ps-5 marker:text-muted-foreground">
            {teacherNotes.map((note, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: two notes may read the same, and none has a state.
              <li key={index} className="wrap-anywhere whitespace-pre-line">
                {note}
              </li>
            ))}
          </ul>
        </MonthCard>
      )}
    </>
  );
}

function ExamRows({ exams }: Pick<StudentMonthReport, "exams">) {
  const { data: subjectNames } = useLiveQuery(subjectNamesOf, [exams.map(({ examId }) => examId).join()]);
  return (
    <ul className="grid gap-3">
      {exams.map(({ examId, examTitle, date, level, score }) => (
        <li key={examId} className="flex items-center gap-3">
          <span className="grid min-w-0 flex-1">
            <b className="wrap-anywhere font-semibold">
              {[examTitle, subjectNames?.[examId]].filter(Boolean).join(" — ")}
            </b>
            <span className="text-muted-foreground text-xs">{formatDateShort(date)}</span>
          </span>
          <span className={cn("badge", LEVEL_MAP[level].badgeClass)}>
            {score === undefined ? LEVEL_MAP[level].shortLabel : formatScore(score)}
          </span>
        </li>
      ))}
    </ul>
  );
}

/** A title tells the chapter at most: the exams of two subjects would read the same. */
async function subjectNamesOf(examIds: string): Promise<Record<string, string | undefined>> {
  const names = examIds.split(",").map(async (id) => {
    const exam = await repositories.exam.getById(id);
    const subject = exam && (await repositories.subject.getById(exam.subjectId));
    return [id, subject?.name];
  });
  return Object.fromEntries(await Promise.all(names));
}

function MonthCard({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="card grid gap-3 p-4">
      <h2 className="font-bold text-lg">{title}</h2>
      {children}
    </section>
  );
}

function Count({ icon, children }: { icon: ReactNode; children: [number, string] }) {
  return (
    <span className="inline-flex items-center gap-2 font-semibold">
      {icon}
      {toPersianDigits(children.join(""))}
    </span>
  );
}

function OralScoresLine({ total, scores }: Required<Pick<OralRow, "total" | "scores">>) {
  const stats = scoreStats(scores);
  if (!stats) return null;
  const unscored = total - scores.length;
  return (
    <p className="text-sm">
      میانگین {formatScore(stats.average)}، کمینه {formatScore(stats.min)}
      {unscored > 0 && `، ${toPersianDigits(unscored)} بی نمره`}
    </p>
  );
}

function LevelCounts({ distribution }: { distribution: LevelDistribution }) {
  const given = LEVELS.filter((level) => distribution[level] > 0);
  return (
    <>
      <div aria-hidden className="flex h-2.5 gap-0.5 overflow-hidden rounded-full">
        {given.map((level) => (
          <span
            key={level}
            title={`${getPerformanceLabel(level)}: ${toPersianDigits(distribution[level])}`}
            className={LEVEL_MAP[level].barClass}
            style={{ flexGrow: distribution[level] }}
          />
        ))}
      </div>
      <p className="flex flex-wrap gap-1.5">
        {given.map((level) => (
          <span key={level} className={cn("badge", LEVEL_MAP[level].badgeClass)}>
            {LEVEL_MAP[level].shortLabel}: {toPersianDigits(distribution[level])}
          </span>
        ))}
      </p>
    </>
  );
}
