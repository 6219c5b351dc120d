import { expect, test } from "vitest";
import { type MeetingSignals, suggestMeetings } from "./meeting-suggestions";

const TODAY = "2026-12-01";
const students = ["a", "b", "c", "d", "e", "f", "g"].map((id) => ({ id, firstName: id, lastName: "" }));
const nothing: MeetingSignals = { students, attendance: [], behavior: [], assessment: [], meetings: [] };
const absences = (studentId: string, ...dates: string[]) =>
  dates.map((date) => ({ studentId, date, status: "absent" as const }));
const points = (studentId: string, ...dates: string[]) =>
  dates.map((date) => ({ studentId, date, type: "negative" as const }));
const meeting = (date: string, followUpDate?: string) => ({
  studentIds: ["a"],
  date,
  ...(followUpDate && { followUpDate }),
});

function reasonsFor(signals: Partial<MeetingSignals>) {
  const { suggestions } = suggestMeetings({ ...nothing, ...signals }, TODAY);
  return suggestions
    .filter(({ priority }) => priority === "high")
    .map(({ studentId, reason }) => [studentId, reason]);
}

test.each<[string, Partial<MeetingSignals>, string[][]]>([
  [
    "two absences on the edges of the month",
    { attendance: absences("a", "2026-11-01", TODAY) },
    [["a", "۲ بار غیبت یا تأخیر در ۳۰ روز اخیر"]],
  ],
  ["one of them a day too old", { attendance: absences("a", "2026-10-31", TODAY) }, []],
  [
    "absences and points together",
    { attendance: absences("a", TODAY, TODAY, TODAY), behavior: points("a", TODAY, TODAY) },
    [["a", "۳ بار غیبت یا تأخیر در ۳۰ روز اخیر و ۲ امتیاز منفی رفتاری در ۳۰ روز اخیر"]],
  ],
  [
    "a meeting 14 days ago",
    { attendance: absences("a", TODAY, TODAY), meetings: [meeting("2026-11-17")] },
    [],
  ],
  [
    "a meeting 15 days ago",
    { attendance: absences("a", TODAY, TODAY), meetings: [meeting("2026-11-16")] },
    [["a", "۲ بار غیبت یا تأخیر در ۳۰ روز اخیر"]],
  ],
  [
    "a follow-up due yesterday",
    { meetings: [meeting("2026-10-01", "2026-11-30")] },
    [["a", "پیگیری جلسه‌ی قبلی سررسیدش گذشته"]],
  ],
  ["a follow-up due today", { meetings: [meeting("2026-10-01", TODAY)] }, []],
  [
    "a follow-up that a later meeting has settled",
    { meetings: [meeting("2026-11-10"), meeting("2026-10-01", "2026-11-01")] },
    [],
  ],
])("%s", (_, signals, expected) => {
  expect(reasonsFor(signals)).toEqual(expected);
});

test("the first weeks without any meeting suggest an introduction, after all that presses", () => {
  const early = suggestMeetings({ ...nothing, behavior: points("b", "2026-10-17") }, TODAY);
  expect(early.suggestions).toMatchObject([{ id: "seasonal-intro", studentId: "a", priority: "low" }]);
  const late = suggestMeetings({ ...nothing, behavior: points("b", "2026-10-16") }, TODAY);
  expect(late).toEqual({ status: "ready", suggestions: [] });

  const all = students.slice(1).flatMap(({ id }) => absences(id, TODAY, TODAY));
  const { suggestions } = suggestMeetings({ ...nothing, attendance: all }, TODAY);
  expect(suggestions.map(({ studentId }) => studentId)).toEqual(["b", "c", "d", "e", "f"]);
});

test("nothing is suggested for an empty class or without records", () => {
  expect(suggestMeetings({ ...nothing, students: [] }, TODAY).status).toBe("empty-class");
  expect(suggestMeetings(nothing, TODAY).status).toBe("sparse");
});
