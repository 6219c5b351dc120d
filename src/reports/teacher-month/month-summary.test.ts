import { expect, test } from "vitest";
import { barScale, heroMetric, monthSummarySentence, percentShares, progressFraction } from "./month-summary";
import { emptyReport, type ReportChanges } from "./testing-report";

const attendance = { days: 3, rate: 93 };

test.each<[string, ReportChanges, string]>([
  ["to come", { future: true }, "آبان هنوز نرسیده؛ گزارشش با اولین روزهای ماه ساخته می‌شود."],
  ["over and empty", {}, "در آبان چیزی برای این کلاس ثبت نشده است."],
  [
    "three facts and a subject behind",
    {
      partial: true,
      teaching: { recorded: 88, planned: 100, pacing: { behind: 1, onTrack: 0, ahead: 0 } },
      attendance,
      assessment: { questions: 42, exams: 3 },
      activity: { longestStreak: 9 },
    },
    "در آبان تا امروز ۸۸ زنگ تدریس ثبت کردی (۸۸٪ برنامه)، حضور کلاس ۹۳٪ بود و ۴۲ پرسش و ۳ آزمون گرفتی. ۱ درس امروز از بودجه‌بندی عقب است.",
  ],
  [
    "all planned periods on holidays, and a long run",
    { teaching: { recorded: 2, planned: 0 }, activity: { longestStreak: 5 } },
    "در آبان ۲ زنگ تدریس ثبت کردی. بلندترین زنجیره‌ات ۵ روز پیاپی بود.",
  ],
  [
    "nothing but meetings",
    { parentMeetings: 2, activity: { activeDays: 2 } },
    "در آبان ۲ روز در دورویک کار کردی.",
  ],
])("the sentence on a month: %s", (_, changes, sentence) => {
  expect(monthSummarySentence(emptyReport(changes))).toBe(sentence);
});

test("the large figure is the taught periods, or else the active days", () => {
  expect(heroMetric(emptyReport({ teaching: { recorded: 8, planned: null } }))).toEqual({
    value: 8,
    label: "زنگ تدریس ثبت شد",
  });
  expect(heroMetric(emptyReport({ activity: { activeDays: 2, schoolDays: 20 } }))).toEqual({
    value: 2,
    label: "روز فعال، از ۲۰ روز مدرسه",
  });
});

test("shares add up to 100 and bars stay in their room", () => {
  expect(percentShares([1, 1, 1, 0])).toEqual([34, 33, 33, 0]);
  expect(percentShares([0, 0])).toEqual([0, 0]);
  expect(barScale([{ recorded: 0, planned: null }])).toEqual([{ fill: 0, track: 0 }]);
  expect(barScale([{ recorded: 5, planned: 10 }])).toEqual([{ fill: 0.5, track: 1 }]);
  expect([progressFraction(1, 0), progressFraction(0, 0), progressFraction(7, 6)]).toEqual([1, 0, 1]);
});
