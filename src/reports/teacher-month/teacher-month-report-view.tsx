import {
  BookOpen,
  CalendarCheck,
  ChartColumn,
  ClipboardCheck,
  Flame,
  HandHeart,
  Info,
  NotebookPen,
  Send,
  Sparkles,
  UserRoundSearch,
  Users,
} from "lucide-react";
import { Link } from "wouter";
import { linkTo } from "@/shell/addresses";
import { cn } from "@/shell/controls/cn";
import { EmptyState, emptyStateActionClass } from "@/shell/controls/empty-state";
import { Figures } from "@/shell/controls/figures";
import { Notice } from "@/shell/controls/notice";
import { toPersianDigits } from "@/store/rules/digits";
import { dayTitle } from "@/store/rules/jalali-months";
import { LevelsChart, ScoresChart } from "./assessment-charts";
import { AttendanceWeeksChart } from "./attendance-weeks-chart";
import { MonthHero } from "./month-hero";
import { MonthReportSection } from "./month-report-section";
import { reportHasData } from "./month-summary";
import { TeacherMonthAiSection } from "./teacher-month-ai-section";
import { TeacherMonthExportSection } from "./teacher-month-export-section";
import type { TeacherMonthReport } from "./teacher-month-report";
import { PacingChart, PeriodsChart } from "./teaching-charts";
import type { useMonthReportAction } from "./use-month-report-action";
import type { MonthAndStudents } from "./use-teacher-month-report";

interface TeacherMonthReportViewProps extends MonthAndStudents {
  classroomName: string;
  fileAction: ReturnType<typeof useMonthReportAction>;
}

export function TeacherMonthReportView({ report, students, ...file }: TeacherMonthReportViewProps) {
  if (!reportHasData(report)) {
    return (
      <>
        <MonthHero report={report} />
        {!report.future && <NothingYet />}
      </>
    );
  }
  const { teaching, partial } = report;
  return (
    <>
      <MonthHero report={report} />
      <MonthFigures report={report} />
      <div className="grid items-start gap-3 lg:grid-cols-2 lg:gap-4">
        <MonthReportSection
          title="تدریس به درس"
          note={
            teaching.planned === null
              ? "برنامه‌ی هفتگی ثبت نشده؛ فقط زنگ‌های ثبت‌شده"
              : "زنگ ثبت‌شده در برابر زنگ برنامه، در روزهای مدرسه (تعطیل‌ها کنار)"
          }
        >
          <PeriodsChart subjects={teaching.subjects} />
        </MonthReportSection>
        <MonthReportSection
          title="بودجه‌بندی"
          note={partial ? "وضعیت امروز هر درس" : "وضعیت امروز هر درس؛ تاریخچه‌ی پایان ماه ذخیره نمی‌شود"}
        >
          <PacingChart subjects={teaching.subjects} />
        </MonthReportSection>
        <AttendanceSection report={report} />
        <AssessmentSection report={report} />
        <NotesSection report={report} />
        <AttentionSection report={report} students={students} />
        <TeacherMonthAiSection report={report} />
        <TeacherMonthExportSection report={report} {...file} />
      </div>
      <p className="flex items-center justify-center gap-2 py-2 text-muted-foreground text-sm">
        <Sparkles aria-hidden className="size-4" />
        همه‌ی عددها از داده‌ی همین گوشی، بی اینترنت
      </p>
    </>
  );
}

function NothingYet() {
  return (
    <EmptyState
      icon={ChartColumn}
      title="هنوز داده‌ای برای این ماه نیست"
      description="هر حضور، تدریس، پرسش یا یادداشتی که ثبت کنی همین‌جا جمع می‌شود. گزارش هرگز عدد ساختگی نشان نمی‌دهد."
    >
      <Link href={linkTo("/attendance/today")} className={emptyStateActionClass}>
        ثبت حضور امروز
      </Link>
    </EmptyState>
  );
}

interface ReportProps {
  report: TeacherMonthReport;
}

function MonthFigures({ report }: ReportProps) {
  const { attendance, assessment, teaching, homework, parentMeetings, activity, notes } = report;
  const { rate, days } = attendance;
  const { questions, exams } = assessment;
  const figures = [
    rate === null
      ? { icon: Users, value: "—", label: "حضور ثبت نشده" }
      : { icon: Users, value: `${rate}٪`, label: `حضور در ${days} روز` },
    { icon: ClipboardCheck, value: questions + exams, label: `${questions} پرسش، ${exams} آزمون` },
    { icon: BookOpen, value: teaching.topics, label: "مبحث پیش رفت" },
    { icon: Send, value: homework, label: "تکلیف داده شد" },
    { icon: HandHeart, value: parentMeetings, label: "جلسه‌ی اولیا" },
    {
      icon: CalendarCheck,
      value: activity.activeDays,
      label: `روز فعال از ${activity.schoolDays} روز مدرسه`,
    },
    { icon: Flame, value: activity.longestStreak, label: "روز پیاپی، بلندترین زنجیره" },
    { icon: NotebookPen, value: notes.daily, label: "روز با یادداشت کلاس" },
  ];
  return (
    <Figures
      look="table"
      figures={figures.map((figure) => ({ ...figure, label: toPersianDigits(figure.label) }))}
      className="card grid-flow-row grid-cols-2 lg:grid-cols-4"
    />
  );
}

function AttendanceSection({ report: { attendance } }: ReportProps) {
  return (
    <MonthReportSection title="روند هفتگی حضور" note="حاضر و با تأخیر، به درصد؛ هفته‌ی بی ثبت جا می‌ماند">
      <AttendanceWeeksChart weeks={attendance.weeks} />
      {attendance.lowDays.length > 0 && (
        <div className="grid gap-2">
          <h3 className="font-semibold text-sm">روزهای زیر ۸۵٪ حضور</h3>
          <ul className="flex flex-wrap gap-2">
            {attendance.lowDays.map(({ date, rate }) => (
              <li key={date} className="badge badge-warning">
                {dayTitle(date)} · {toPersianDigits(rate)}٪
              </li>
            ))}
          </ul>
        </div>
      )}
    </MonthReportSection>
  );
}

function AssessmentSection({ report: { assessment } }: ReportProps) {
  const { questions, examResults, exams, scores, levels, underAssessed } = assessment;
  return (
    <MonthReportSection
      title="ارزیابی"
      note={`${questions} پرسش کلاسی و ${examResults} نتیجه از ${exams} آزمون`}
    >
      {scores ? <ScoresChart scores={scores} /> : <LevelsChart levels={levels} />}
      {underAssessed.length > 0 && (
        <Notice tone="warning" icon={Info}>
          این درس‌ها این ماه تدریس شدند ولی پرسش و آزمون نداشتند: {toPersianDigits(underAssessed.join("، "))}
        </Notice>
      )}
    </MonthReportSection>
  );
}

function NotesSection({ report: { notes } }: ReportProps) {
  const badges = [
    { tone: "badge-success", text: `${notes.positive} رفتار مثبت` },
    { tone: "badge-destructive", text: `${notes.negative} رفتار منفی` },
    { tone: "", text: `${notes.general} یادداشت عمومی` },
    { tone: "badge-info", text: `${notes.daily} روز یادداشت کلاس` },
  ];
  return (
    <MonthReportSection title="یادداشت‌ها">
      <ul className="flex flex-wrap gap-2">
        {badges.map(({ tone, text }) => (
          <li key={text} className={cn("badge", tone)}>
            {toPersianDigits(text)}
          </li>
        ))}
      </ul>
      {notes.topTitles.length > 0 && (
        <ul className="grid gap-2">
          {notes.topTitles.map(({ title, positive, count }) => (
            <li key={`${positive} ${title}`} className="flex items-baseline gap-2.5">
              <span
                aria-hidden
                className={cn("size-2.5 flex-none rounded-full", positive ? "bg-success" : "bg-destructive")}
              />
              <span className="sr-only">{positive ? "مثبت" : "منفی"}</span>
              <span className="wrap-anywhere min-w-0 flex-1">{toPersianDigits(title)}</span>
              <span className="text-muted-foreground text-sm">{toPersianDigits(count)} بار</span>
            </li>
          ))}
        </ul>
      )}
    </MonthReportSection>
  );
}

/** Names stand only here, and only once they are asked for: the screen may be seen by others. */
function AttentionSection({
  report: { attention },
  students,
}: ReportProps & Pick<MonthAndStudents, "students">) {
  const studentsById = new Map(students.map((student) => [student.id, student]));
  return (
    <MonthReportSection
      title="دانش‌آموزان نیازمند توجه"
      note="دست‌کم ۳ «نیاز به تلاش بیشتر» یا رفتار منفی در این ماه"
    >
      {attention.count === 0 ? (
        <p>این ماه کسی به این حد نرسید.</p>
      ) : (
        <details className="group">
          <summary className="flex min-h-11 cursor-pointer list-none items-center gap-2.5 rounded-sm">
            <UserRoundSearch aria-hidden className="text-primary-ink" />
            <b className="font-semibold">{toPersianDigits(attention.count)} دانش‌آموز</b>
            <span className="ms-auto text-primary-ink text-sm underline decoration-1 underline-offset-6 group-open:hidden">
              نشان دادن نام‌ها
            </span>
          </summary>
          <ul className="flex flex-wrap gap-2 pt-2">
            {attention.studentIds
              .flatMap((id) => studentsById.get(id) ?? [])
              .map(({ id, firstName, lastName }) => (
                <li key={id} className="badge text-sm">
                  {firstName} {lastName}
                </li>
              ))}
          </ul>
        </details>
      )}
    </MonthReportSection>
  );
}
