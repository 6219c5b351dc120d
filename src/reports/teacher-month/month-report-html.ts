import { getPerformanceLabel, LEVELS } from "@/shell/controls/performance-levels";
import { escapeHtml } from "@/shell/print/escape-html";
import type { PerformanceLevel } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import { dayTitle, monthTitle } from "@/store/rules/jalali-months";
import { formatScoreStats, SCORE_BINS, scoreBinLabel } from "@/store/rules/scores";
import {
  barScale,
  heroMetric,
  isTaughtOrPlanned,
  monthSummarySentence,
  PACING_LEVELS,
  PACING_STATUS_LABELS,
  pacingText,
  percentShares,
  periodsText,
  progressFraction,
  reportHasData,
  weekName,
} from "./month-summary";
import type { TeacherMonthSummary } from "./month-summary-cache";
import type { TeacherMonthReport } from "./teacher-month-report";

const TEXT = "#1c1917";
const SECONDARY = "#57534e";
const BORDER = "#e7e5e4";
const TRACK = "#f1f5f4";
const ACCENT = "#0f766e";
const LEVEL_COLORS: Readonly<Record<PerformanceLevel, string>> = {
  veryGood: "#15803d",
  good: "#0369a1",
  acceptable: "#b45309",
  needsEffort: "#b91c1c",
};

/** The report on paper. It may leave the teacher's hands, so it holds the class's figures and no student's name. */
export function monthReportHtml(
  report: TeacherMonthReport,
  classroomName: string,
  summary: TeacherMonthSummary | null,
  minHeight = 0,
): string {
  const through = report.partial ? ` · تا ${dayTitle(report.through)}` : "";
  const { value, label } = heroMetric(report);
  const hero = `<div style="display:flex;align-items:center;gap:14px"><b style="font-size:46px;font-weight:800;line-height:1.2;color:${ACCENT}">${text(value)}</b><span style="font-size:16px;font-weight:600">${text(label)}</span></div>`;
  return `<div dir="rtl" style="display:flex;flex-direction:column;gap:14px;box-sizing:border-box;width:794px;min-height:${minHeight}px;padding:36px 40px;background:#ffffff;color:${TEXT};font-size:14px;line-height:1.7;overflow-wrap:anywhere">
<header style="display:flex;justify-content:space-between;align-items:flex-start;gap:24px;padding-bottom:10px;border-bottom:2px solid ${ACCENT}"><div><h1 style="font-size:24px;font-weight:800;line-height:1.5">گزارش ماه ${text(monthTitle(report.month))}</h1><p style="color:${SECONDARY}">${text(classroomName + through)}</p></div><b style="flex:none;padding-top:6px;color:${ACCENT}">دورویک معلم</b></header>
${reportHasData(report) ? hero : ""}
<p>${text(monthSummarySentence(report))}</p>
${tiles(report)}
${teaching(report)}
${pacing(report)}
${attendance(report)}
${assessment(report)}
${summary ? aiSummary(summary) : ""}
</div>`;
}

function text(value: string | number): string {
  return escapeHtml(toPersianDigits(value));
}

function tiles({ attendance, assessment, ...report }: TeacherMonthReport): string {
  const { teaching, homework, parentMeetings, activity, attention } = report;
  const { rate, days } = attendance;
  const { questions, exams } = assessment;
  const figures: [string | number, string][] = [
    rate === null ? ["—", "حضور ثبت نشده"] : [`${rate}٪`, `حضور در ${days} روز`],
    [questions + exams, `${questions} پرسش، ${exams} آزمون`],
    [teaching.topics, "مبحث پیش رفت"],
    [homework, "تکلیف"],
    [parentMeetings, "جلسه‌ی اولیا"],
    [activity.activeDays, `روز فعال از ${activity.schoolDays}`],
    [activity.longestStreak, "روز پیاپی"],
    [attention.count, "نیازمند توجه"],
  ];
  const cells = figures.map(
    ([value, label]) =>
      `<div style="padding:8px 12px;border:1px solid ${BORDER};border-radius:10px"><b style="display:block;font-size:20px;font-weight:800;line-height:1.5">${text(value)}</b><span style="font-size:11px;color:${SECONDARY}">${text(label)}</span></div>`,
  );
  return `<div style="display:grid;grid-template-columns:repeat(4,1fr);gap:8px">${cells.join("")}</div>`;
}

function card(title: string, subtitle: string, body: string): string {
  const second = subtitle && `<p style="font-size:12px;color:${SECONDARY}">${text(subtitle)}</p>`;
  return `<section style="break-inside:avoid;padding:12px 16px;border:1px solid ${BORDER};border-radius:12px"><h2 style="font-size:17px;font-weight:700">${title}</h2>${second}<div style="margin-top:6px">${body}</div></section>`;
}

/** Both parts begin at the right; they are fractions of the room. */
function bar(color: string, value: number, track = 1): string {
  const part = (fraction: number, background: string) =>
    `<div style="position:absolute;top:0;right:0;height:12px;width:${Math.round(100 * Math.min(1, Math.max(0, fraction)))}%;border-radius:6px;background:${background}"></div>`;
  return `<div style="position:relative;flex:1;height:12px">${part(track, TRACK)}${part(value, color)}</div>`;
}

function barRow(name: string, drawn: string, figure: string, figureWidth: number): string {
  return `<div style="display:flex;align-items:center;gap:10px;padding:2px 0"><span style="flex:none;width:120px;line-height:1.4">${text(name)}</span>${drawn}<span style="flex:none;width:${figureWidth}px;font-size:12px;color:${SECONDARY}">${text(figure)}</span></div>`;
}

function teaching({ teaching: { planned, subjects } }: TeacherMonthReport): string {
  const shown = subjects.filter(isTaughtOrPlanned);
  const scale = barScale(shown);
  const rows = shown.map((subject, row) => {
    const { fill = 0, track = 0 } = scale[row] ?? {};
    return barRow(subject.name, bar(ACCENT, fill, track), periodsText(subject), 70);
  });
  return card(
    "تدریس به درس",
    planned === null ? "برنامه‌ی هفتگی ثبت نشده" : "زنگ ثبت‌شده در برابر برنامه",
    rows.join("") || "زنگی ثبت نشده است.",
  );
}

function pacing({ teaching: { subjects } }: TeacherMonthReport): string {
  const rows = subjects.flatMap(({ name, pacing }) => {
    if (!pacing) return [];
    const { status, completed, target } = pacing;
    const drawn = bar(LEVEL_COLORS[PACING_LEVELS[status]], progressFraction(completed, target));
    return barRow(name, drawn, `${PACING_STATUS_LABELS[status]} · ${pacingText(pacing)}`, 110);
  });
  return card("بودجه‌بندی", "وضعیت امروز هر درس", rows.join("") || "هنوز سنجیده نشده است.");
}

function attendance({ attendance: { weeks, lowDays } }: TeacherMonthReport): string {
  const columns = weeks.map(({ index, rate }) => {
    const [height, color] = rate === null ? [2, BORDER] : [Math.max(4, Math.round(0.8 * rate)), ACCENT];
    return `<div style="flex:1;text-align:center;font-size:12px;line-height:1.5"><b>${rate === null ? "—" : text(`${rate}٪`)}</b><div style="height:${height}px;margin:0 auto;width:56px;border-radius:4px 4px 0 0;background:${color}"></div><span style="color:${SECONDARY}">${weekName(index)}</span></div>`;
  });
  const low = lowDays.map(({ date }) => dayTitle(date)).join("، ");
  return card(
    "روند هفتگی حضور",
    low && `روزهای زیر ۸۵٪: ${low}`,
    weeks.some(({ rate }) => rate !== null)
      ? `<div style="display:flex;align-items:flex-end;gap:8px;height:120px">${columns.join("")}</div>`
      : "حضوری ثبت نشده است.",
  );
}

function assessment({ assessment }: TeacherMonthReport): string {
  const { underAssessed, scores, levels } = assessment;
  return card(
    "ارزیابی",
    underAssessed.length ? `بی پرسش و آزمون: ${underAssessed.join("، ")}` : "",
    scores ? scoreBars(scores) : levelBar(levels),
  );
}

function scoreBars({
  stats,
  histogram,
  unscored,
}: NonNullable<TeacherMonthReport["assessment"]["scores"]>): string {
  const largest = Math.max(1, ...histogram);
  const bins = SCORE_BINS.map(({ level }, index) => {
    const count = histogram[index] ?? 0;
    return barRow(scoreBinLabel(index), bar(LEVEL_COLORS[level], count / largest), String(count), 40);
  });
  const note = `${unscored} ارزیابی بی نمره (ثبت پیش از نمره‌ای شدن)؛ در میانگین نیست.`;
  return `<b>${formatScoreStats(stats)}</b>${bins.join("")}${unscored ? `<p style="font-size:12px;color:${SECONDARY}">${text(note)}</p>` : ""}`;
}

function levelBar(levels: TeacherMonthReport["assessment"]["levels"]): string {
  const counts = LEVELS.map((level) => levels[level]);
  if (!counts.some(Boolean)) return "پرسش یا آزمونی ثبت نشده است.";
  const shares = percentShares(counts);
  const segments = LEVELS.map((level, index) =>
    shares[index] ? `<div style="width:${shares[index]}%;background:${LEVEL_COLORS[level]}"></div>` : "",
  );
  const legend = LEVELS.map(
    (level, index) =>
      `<span style="display:inline-flex;align-items:center;gap:6px"><i style="width:10px;height:10px;border-radius:5px;background:${LEVEL_COLORS[level]}"></i>${text(`${getPerformanceLabel(level)} ${levels[level]} (${shares[index]}٪)`)}</span>`,
  );
  return `<div style="display:flex;height:16px;border-radius:8px;overflow:hidden">${segments.join("")}</div><div style="display:flex;flex-wrap:wrap;gap:2px 18px;margin-top:6px;font-size:12px">${legend.join("")}</div>`;
}

function aiSummary({ strengths, suggestions, closing }: TeacherMonthSummary): string {
  const list = (heading: string, color: string, items: readonly string[]) =>
    items.length
      ? `<b style="color:${color}">${heading}</b><ul style="padding-right:20px;list-style:disc">${items.map((item) => `<li>${text(item)}</li>`).join("")}</ul>`
      : "";
  return card(
    "جمع‌بندی هوشمند",
    "",
    `${list("نقاط قوت", LEVEL_COLORS.veryGood, strengths)}${list("برای ماه بعد", ACCENT, suggestions)}${closing && `<p>${text(closing)}</p>`}`,
  );
}
