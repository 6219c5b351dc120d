import { expect, test } from "vitest";
import { buildMonthReportFile } from "./month-report-file";
import { monthReportHtml } from "./month-report-html";
import { emptyReport } from "./testing-report";

const textOf = (html: string) => new DOMParser().parseFromString(html, "text/html").body.textContent ?? "";

test("names are drawn as they are written, and what a month lacks is said", () => {
  const report = emptyReport({ parentMeetings: 1, activity: { activeDays: 1, schoolDays: 20 } });
  const summary = { strengths: ["<i>خوب</i>"], suggestions: [], closing: "" };
  const html = monthReportHtml(report, '<img src="x"> & پنجم', summary);
  expect(html).not.toMatch(/<img|<i>/);
  const text = textOf(html);
  for (const shown of [
    '<img src="x"> & پنجم',
    "<i>خوب</i>",
    "روز فعال، از ۲۰ روز مدرسه",
    "زنگی ثبت نشده است.",
    "هنوز سنجیده نشده است.",
    "حضوری ثبت نشده است.",
    "پرسش یا آزمونی ثبت نشده است.",
  ]) {
    expect(text).toContain(shown);
  }
  expect(text).not.toContain("· تا");
  expect(textOf(monthReportHtml({ ...report, partial: true }, "پنجم", null))).toContain("پنجم · تا ۳۰ آبان");
});

test("a short report fills a sheet of A4", async () => {
  const { base64, name } = await buildMonthReportFile(emptyReport(), "پنجم", null, "pdf");
  expect(name).toBe("dorvik-month-report-1405-08.pdf");
  const [, width, height] = /MediaBox\[0 0 ([\d.]+) ([\d.]+)\]/.exec(atob(base64)) ?? [];
  expect(Number(width)).toBeCloseTo(595.28, 1);
  expect(Math.abs(Number(height) - 841.89)).toBeLessThan(1);
});
