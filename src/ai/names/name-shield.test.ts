import { expect, test } from "vitest";
import { shieldWithNames } from "./name-shield";

const CLASS = ["محمد امین", "رضایی", "سارا", "کامران‌پور", "علیرضا", "موسوی"];
const KEPT = "خیلی خوب بود.";

test.each([
  ["a student by her first name", "سارا امروز خوب خواند."],
  ["a first name of two words written as one", "محمدامین کتابش را آورد."],
  ["with a joiner", "محمد‌امین کتابش را آورد."],
  ["a first name of one word written as two", "علی رضا مرتب است."],
  ["typed on an Arabic keyboard", "عليرضا مرتب است."],
  ["with the yeh that links it", "سارای عزیز، آفرین."],
  ["a figure of religion", "درس امروز درباره‌ی امام رضا و حضرت علی است."],
  ["a figure with a blessing", "محمد (ص) مهربان بود."],
  ["ordinary words that are names as well", "کامل و آرام بنویس، عزیز من؛ با امید و شادی."],
  ["a fraction and a polite phrase", "چه کسری سایه دارد؟ از حسن همکاری شما سپاسگزارم."],
  ["a word that begins like a name", "علی‌رغم باران آمد، به‌نام خدا."],
])("%s costs no sentence", (_, text) => {
  expect(shieldWithNames(`${text} ${KEPT}`, CLASS)).toBe(`${text} ${KEPT}`);
});

test.each([
  ["a child of another class", "مریم هم کمک کرد."],
  ["a name of two words of which one is hers", "محمدحسین هم کمک کرد."],
  ["a name with a joiner", "امیر‌حسین هم کمک کرد."],
  ["a name with the yeh that links it", "پارسای کوچک هم کمک کرد."],
  ["a name with an ending", "مریم‌ها هم کمک کردند."],
  ["a name behind a label", "ریاضی: مریم کمک کند."],
  ["a name between marks", "دوستش («زهرا») کمک کرد."],
])("%s takes only its own sentence along", (_, text) => {
  expect(shieldWithNames(`سارا آمد؟ ${text}\n${KEPT}`, CLASS)).toBe(`سارا آمد؟ ${KEPT}`);
});

test.each([
  ["two lines become one", "سلام!\n\nامروز خوب بود.", "سلام! امروز خوب بود."],
  ["scores stay whole", "میانگین ۱۷.۵ و 18.25 از ۲۰.", "میانگین ۱۷.۵ و 18.25 از ۲۰."],
  [
    "marks stay together",
    "بتواند... بگوید: «چرا؟»، آفرین!! (خوب بود.)",
    "بتواند... بگوید: «چرا؟»، آفرین!! (خوب بود.)",
  ],
  ["a time is cut at its colon", "ساعت 10:30 بیا.", "ساعت 10: 30 بیا."],
  ["nothing is left", "زهرا آمد. مریم رفت", ""],
])("%s", (_, text, expected) => {
  expect(shieldWithNames(text, [])).toBe(expected);
});
