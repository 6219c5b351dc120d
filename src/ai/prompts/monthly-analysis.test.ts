import { expect, test } from "vitest";
import { formatAnalysis, parseAnalysis, splitAnalysis } from "./monthly-analysis";

const PLAIN = `نقاط قوت:
- در ریاضی سه بار خیلی خوب
- به دوستانش کمک کرد
نیاز به کار:
- دو غیبت
روند:
بهتر از ماه قبل.
پیشنهاد:
- هر شب ده دقیقه روخوانی.`;
const SECTIONS = {
  strengths: ["در ریاضی سه بار خیلی خوب", "به دوستانش کمک کرد"],
  needs: ["دو غیبت"],
  trend: ["بهتر از ماه قبل."],
  suggestions: ["هر شب ده دقیقه روخوانی."],
};

test.each([
  ["as asked", PLAIN],
  ["in bold, the colon inside", PLAIN.replace(/^(.*):$/gm, "**$1:**")],
  ["as headings without a colon", PLAIN.replace(/^(.*):$/gm, "### $1")],
  ["behind a lead-in, with numbers", `این هم تحلیل\n\n${PLAIN.replace(/^- /gm, "۱. ")}`],
  ["with other bullets and bold words", PLAIN.replace(/^- (\S+)/gm, "• **$1**")],
  ["with a sentence beside its heading", PLAIN.replace("روند:\n", "روند: ")],
  [
    "under other names, on another keyboard",
    PLAIN.replace("پیشنهاد:", "پيشنهادها：").replace("نقاط", "نکته‌های"),
  ],
  ["with a note that nobody asked for", `${PLAIN}\nبرای اولیا:\nاولیای محترم و`],
])("a reply %s", (_, reply) => {
  expect(parseAnalysis(reply, {})).toEqual(SECTIONS);
});

test.each([
  ["a missing section", PLAIN.replace("روند:\n", ""), {}, "بخش «روند» نیست"],
  ["an empty one", PLAIN.replace("- دو غیبت\n", ""), {}, "بخش «نیاز به کار» نیست"],
  ["a missing note for the parents", PLAIN, { parentNote: true }, "بخش «برای اولیا» نیست"],
  ["an end in a comma", PLAIN.replace(/\.$/, "،"), {}, "پایان پاسخ نیمه‌مانده است"],
  ["an end in a joining word", PLAIN.replace(/\.$/, " و"), {}, "پایان پاسخ نیمه‌مانده است"],
])("%s is refused", (_, reply, options, message) => {
  expect(() => parseAnalysis(reply, options)).toThrow(message);
});

test("what is stored is read again as it was", () => {
  const stored = formatAnalysis({ ...SECTIONS, needs: [" "], parents: ["اولیای محترم سارا، سلام."] });
  expect(splitAnalysis(stored)).toEqual([
    { key: "strengths", heading: "نقاط قوت", bullets: true, items: SECTIONS.strengths },
    { key: "trend", heading: "روند", bullets: false, items: SECTIONS.trend },
    { key: "suggestions", heading: "پیشنهاد", bullets: true, items: SECTIONS.suggestions },
    { key: "parents", heading: "برای اولیا", bullets: false, items: ["اولیای محترم سارا، سلام."] },
  ]);
  expect(formatAnalysis(SECTIONS)).toBe(PLAIN);
  expect(splitAnalysis("این ماه خوب بود.")).toBeNull();
  expect(splitAnalysis(`این ماه خوب بود.\n${PLAIN}`)).toBeNull();
});
