import { escapeHtml } from "@/shell/print/escape-html";
import { fittingSize } from "@/shell/print/fit-text";
import type { PdfPalette } from "@/shell/print/palettes";
import {
  cellText,
  dayAccent,
  dayHeader,
  lessonCountText,
  lessonHeaders,
  lessonRows,
  metaLineParts,
  parityLegend,
  printedPage,
  printedTable,
  SCHEDULE_TITLE,
  type SchedulePdfMeta,
  signatureFooter,
} from "./page-pieces";
import type { SchedulePdfCell, SchedulePdfData } from "./schedule-pdf-data";

const KID_SUBJECT_EMOJI = new Map([
  ["book-open", "📖"],
  ["calculator", "🧮"],
  ["flask-conical", "🧪"],
  ["flask", "🧪"],
  ["book", "📗"],
  ["star", "⭐"],
  ["palette", "🎨"],
  ["dumbbell", "⚽"],
  ["map", "🗺️"],
  ["brain", "🧠"],
  ["wrench", "🔧"],
]);

export function renderKidPage(data: SchedulePdfData, meta: SchedulePdfMeta, palette: PdfPalette): string {
  const card = `border:2px solid ${palette.cellBorder};background:${palette.chipBackground}`;
  const pill = "padding:2px 12px;border-radius:99px;font-size:13px;font-weight:700";
  const [count, legend] = [lessonCountText(data), parityLegend(data)];
  const pills = [
    ...metaLineParts(meta).map(
      (part) =>
        `<span style="${pill};background:${palette.rowStripe};color:${palette.headerText}">${part}</span>`,
    ),
    count &&
      `<span style="${pill};background:${palette.accent};color:${palette.chipBackground}">${count}</span>`,
    legend &&
      `<span style="${pill};border:2px dashed ${palette.accent};transform:rotate(-1.5deg)">${legend}</span>`,
  ];
  const width = (947 - 3 * (data.lessonCount + 2)) / data.lessonCount - 34;

  const header = `<header style="position:relative;padding:12px 24px;border-radius:22px;${card}">
      <div style="color:${palette.headerText};font-size:27px;font-weight:800">${SCHEDULE_TITLE}</div>
      <div style="max-width:420px;height:9px;margin:4px 0 10px;border-radius:9px;background:${palette.headerGradient ?? palette.headerBand}"></div>
      <div style="display:flex;flex-wrap:wrap;gap:8px">${pills.join("")}</div>
      ${sky(palette)}
    </header>`;

  const head = `padding:7px 4px;border-radius:12px;background:${palette.tableHeaderBackground};color:${palette.tableHeaderText};font-size:16px;font-weight:800`;
  const table = printedTable(
    "border-collapse:separate;border-spacing:3px",
    dayHeader(`width:104px;${head}`) + lessonHeaders(data, head),
    lessonRows(data, {
      day: (name, index) =>
        `<td style="border-radius:12px;background:${dayAccent(palette, index)};font-size:15px;font-weight:800">${name}</td>`,
      lesson: (cell) => {
        const emoji = emojiOf(cell);
        const text = cellText(cell);
        const size = fittingSize(text, 26, { width: emoji ? width - 40 : width, height: 78 });
        return `<td style="padding:3px;background:${palette.pageBackground}"><div style="display:inline-flex;align-items:center;gap:6px;padding:5px 12px;border-radius:22px;font-size:${size}px;font-weight:700;${card}">${emoji && `<span>${escapeHtml(emoji)}</span>`}<span>${escapeHtml(text)}</span></div></td>`;
      },
      free: `<td style="background:${palette.pageBackground};color:${palette.emptyCellText}">—</td>`,
    }),
  );

  const footer = `<footer style="display:flex;align-items:center;justify-content:space-between;color:${palette.footerText};font-size:12px">
      <span style="display:flex;align-items:center;gap:5px">${[13, 10, 13].map((size) => star(size, palette.accent)).join("")}</span>
      <span style="display:flex;gap:14px">${signatureFooter(meta)}</span>
    </footer>`;

  return printedPage(
    palette,
    `gap:8px;padding:22px 36px;background-image:${palette.pagePattern ?? "none"};background-position:0 0,13px 19px;background-size:26px 26px,38px 38px`,
    header + table + footer,
  );
}

/** The first of its parts that has an icon decides. Icons are names of the application's own drawings, or emoji. */
function emojiOf({ parts }: SchedulePdfCell): string {
  const icon = parts.find((part) => part.icon !== "")?.icon ?? "";
  return KID_SUBJECT_EMOJI.get(icon) ?? (/^\p{Extended_Pictographic}/u.test(icon) ? icon : "");
}

function sky({ headerBand, chipBackground }: PdfPalette): string {
  const rays = Array.from(
    { length: 8 },
    (_, index) => `<path d="M0-17v-7" transform="rotate(${index * 45})"/>`,
  ).join("");
  const cloud = "M12 30a10 10 0 0 1 1-20 14 14 0 0 1 27-3 11.500 11.500 0 0 1 6 23Z";
  return `<svg width="170" height="62" viewBox="0 0 170 62" style="position:absolute;top:6px;left:14px">
      <g transform="translate(84 27)" fill="${headerBand}" stroke="${headerBand}" stroke-width="3.500" stroke-linecap="round"><circle r="10"/>${rays}</g>
      <g fill="${chipBackground}" stroke="#BAE6FD" stroke-width="1.500"><path d="${cloud}" transform="translate(4 16) scale(1.350)"/><path d="${cloud}" transform="translate(100 20)"/></g>
    </svg>`;
}

function star(size: number, color: string): string {
  return `<svg width="${size}" height="${size}" viewBox="0 0 24 24" fill="${color}"><path d="m12 1 3.300 7.200 7.700.900-5.700 5.300 1.600 7.800L12 18.300l-6.900 3.900 1.600-7.800L1 9.100l7.700-.900Z"/></svg>`;
}
