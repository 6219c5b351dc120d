import { expect, test } from "vitest";
import readme from "../../README.md?raw";
import { readCurriculum } from "./curriculum";

const PLAN = `درس: ریاضی
بخش: مهر

# عددهای سه‌رقمی
شناسه: adad-3
فصل: ۱
صفحه: ۱۰ تا ۱۳
مناسبت: شب یلدا

## اهداف جلسه
- دانش‌آموز بتواند ارزش هر رقم را بگوید.

## گام‌های تدریس
### ۴۵ دقیقه: تدریس اصلی
۳۰۵ را بساز.

بپرس: «ده‌تایی‌ها کجا هستند؟»
> کج‌فهمی رایج: صفر را جا می‌اندازند.
> و ۳۵ می‌نویسند.
پیوست: film-1 | بسته‌ها

## پیشنهاد تکلیف
عمومی: صفحه‌ی ۱۲.
چالشی: سه عدد بساز.

## سؤال‌های نمونه‌ی آزمون
### چهارگزینه‌ای
در کدام عدد، رقم ۵ یعنی پنجاه؟
- ۳۰۵
- ۳۵۰
- ۵۰۳
- ۵۳۰
پاسخ: ۳۵۰
یادداشت پاسخ: به جای آن است.
### درست / نادرست
۵۰ از ۳۰۵ بیشتر است.
پاسخ: نادرست

## پیوست‌های رسانه‌ای
ویدیوهای روش تدریس: film-1 | بسته‌ها
کاربرگ: adad-3-karbarg
`;

const read = (...texts: string[]) =>
  readCurriculum(
    3,
    texts.map((text, index) => ({ name: `${index + 1}.md`, text })),
  );

function topic(subject: string, month: string, id: string, more = "") {
  return `درس: ${subject}\nبخش: ${month}\n# ${id}\nشناسه: ${id}\nفصل: ۱\nصفحه: ۴\n${more}`;
}

test("what an office writes becomes a plan, on every keyboard and in every editor", () => {
  const { topics, mistakes, warnings } = read(PLAN);
  expect(mistakes).toEqual([]);
  expect(topics).toMatchObject([
    {
      id: "g3-adad-3",
      grade: 3,
      subjectId: "subj_g3_2",
      section: 1,
      planOrder: 0,
      topic: "عددهای سه‌رقمی",
      chapterNumber: 1,
      pageStart: 10,
      pageEnd: 13,
      estimatedTime: 45,
      difficulty: "medium",
      isChapterEnd: false,
      isCalendarBound: true,
      calendarNote: "شب یلدا",
      isPlanAvailable: true,
      sessionObjectives: ["دانش‌آموز بتواند ارزش هر رقم را بگوید."],
      teachingSteps: [
        {
          duration: 45,
          title: "تدریس اصلی",
          description: "۳۰۵ را بساز.\n\nبپرس: «ده‌تایی‌ها کجا هستند؟»",
          notes: [{ type: "misconception", text: "صفر را جا می‌اندازند.\nو ۳۵ می‌نویسند." }],
          media: [{ assetId: "film-1", caption: "بسته‌ها" }],
        },
      ],
      homeworkSuggestions: [
        { level: "general", text: "صفحه‌ی ۱۲." },
        { level: "challenging", text: "سه عدد بساز." },
        { level: "creative", text: "" },
        { level: "group", text: "" },
      ],
      examSampleQuestions: [
        {
          type: "multiple_choice",
          question: "در کدام عدد، رقم ۵ یعنی پنجاه؟",
          options: ["۳۰۵", "۳۵۰", "۵۰۳", "۵۳۰"],
          answer: "۳۵۰",
          answerNote: "به جای آن است.",
        },
        { type: "true_false", question: "۵۰ از ۳۰۵ بیشتر است.", answer: "نادرست" },
      ],
      media: {
        teacherVideos: [{ assetId: "film-1", caption: "بسته‌ها" }],
        worksheet: [{ assetId: "adad-3-karbarg", caption: "" }],
      },
    },
  ]);
  expect(warnings).toEqual([
    { file: "1.md", line: 22, message: "۲ سطح تکلیف خالی است" },
    { file: "1.md", line: 26, message: "۱ سؤال کم است (حداقل ۳)" },
  ]);

  const foreign = PLAN.replace("درس: ریاضی", "\ufeff\u200fدرس: رياضي")
    .replace("adad-3", "\u2068adad-3\u2069")
    .replace("## گام‌های", "\u202b## گام هاي")
    .replaceAll("\n", "\r\n");
  expect(read(foreign)).toEqual({ ...read(PLAN), mistakes: [] });
});

test("a formula that opens or ends a line keeps its direction", () => {
  const formula = "\u2066۵۲ − ۱۸ = ۳۴\u2069";
  const { topics } = read(PLAN.replace("۳۰۵ را بساز.", formula).replace("سه عدد بساز.", formula));
  expect(topics[0]?.teachingSteps[0]?.description.split("\n")[0]).toBe(formula);
  expect(topics[0]?.homeworkSuggestions[1]?.text).toBe(formula);
});

test.each([
  ["a strange subject", "درس: ریاضی", "درس: شیمی", 1, "expected one of: فارسی، ریاضی"],
  ["a month without school", "بخش: مهر", "بخش: تیر", 2, "expected one of: مهر"],
  ["no month", "بخش: مهر", "", 1, 'expected a line "بخش: …"'],
  ["no title", "# عددهای سه‌رقمی", "#", 4, "عنوان مبحث خالی است"],
  ["an id in Persian", "adad-3\n", "عدد\n", 5, "Latin letters"],
  ["no chapter", "فصل: ۱", "", 4, 'expected a line "فصل: …"'],
  ["pages backwards", "۱۰ تا ۱۳", "۱۳ تا ۱۰", 7, "صفحه‌ی پایان از صفحه‌ی شروع کوچک‌تر است"],
  ["an unknown line", "مناسبت", "مناسب", 8, "expected one of: شناسه"],
  ["a line twice", "مناسبت: شب یلدا", "فصل: ۲", 8, "a second time"],
  ["an objective without its dash", "- دانش‌آموز", "دانش‌آموز", 11, 'expected "- …"'],
  ["an unknown heading", "## گام‌های تدریس", "## گام‌ها", 13, "گام‌های تدریس"],
  ["a step without minutes", "### ۴۵ دقیقه: ", "### ", 14, "expected minutes and a title"],
  ["a step of no time", "### ۴۵", "### ۰", 14, "expected minutes and a title"],
  ["an unknown note", "> کج‌فهمی رایج", "> کج‌فهمی", 18, "expected one of: ایمنی"],
  ["unknown homework", "چالشی", "سخت", 24, "expected one of: عمومی"],
  ["two texts for one kind of homework", "چالشی", "عمومی", 24, "only one text"],
  ["an unknown question", "### چهارگزینه‌ای", "### تست", 27, "expected one of: پاسخ کوتاه"],
  ["an answer that no option gives", "پاسخ: ۳۵۰", "پاسخ: ۵۳", 27, "پاسخ در میان گزینه‌ها نیست"],
  ["three options", "- ۵۳۰\n", "\n", 27, "چهارگزینه‌ای باید دقیقاً چهار گزینه داشته باشد"],
  ["neither true nor false", "پاسخ: نادرست", "پاسخ: نه", 35, "expected one of: درست، نادرست"],
  ["a question without its text", "۵۰ از ۳۰۵ بیشتر است.", "", 35, "expected the question's text"],
  ["an attachment without its id", "کاربرگ: adad-3-karbarg", "کاربرگ: بسته‌ها", 41, "expected the id"],
  ["another encoding", "شب یلدا", "\ufffd\ufffd", 8, "UTF-8"],
])("%s is named with its line", (_, right, wrong, line, message) => {
  expect(PLAN).toContain(right);
  expect(read(PLAN.replace(right, wrong)).mistakes).toEqual([
    { file: "1.md", line, message: expect.stringContaining(message) },
  ]);
});

test("all mistakes come out at once, also an id that another file has", () => {
  const { mistakes } = read(PLAN.replace("چالشی", "سخت").replace("> کج", "> گج"), PLAN);
  expect(mistakes.map(({ file, line }) => `${file}:${line}`)).toEqual(["1.md:18", "1.md:24", "2.md:5"]);
  expect(mistakes.at(-1)?.message).toContain("1.md:5");
});

test("each subject is numbered through the school year, whatever the order of the files", () => {
  const { topics } = read(
    topic("ریاضی", "فروردین", "r-3"),
    topic("ریاضی", "آبان", "r-2"),
    topic("علوم", "مهر", "o-1"),
    `${topic("ریاضی", "مهر", "r-0")}# دو\nشناسه: r-1\nفصل: ۱\nصفحه: ۵`,
  );
  expect(topics.map(({ id, planOrder }) => `${id} ${planOrder}`)).toEqual([
    "g3-o-1 0",
    "g3-r-0 0",
    "g3-r-1 1",
    "g3-r-2 2",
    "g3-r-3 3",
  ]);
  expect(topics.some(({ isPlanAvailable }) => isPlanAvailable)).toBe(false);
});

test("the example that offices begin with has no mistake", () => {
  const [, example = ""] = /```\n(درس:[^`]*)```/.exec(readme) ?? [];
  expect(read(example)).toMatchObject({ mistakes: [], topics: [{ id: "g3-adad-3" }] });
});
