/** Subjects that are assessed by what the children do instead of by chapters of a book. */
interface ActivityKind {
  key: string;
  subjectNames: readonly string[];
  chipLabel: string;
  /** Each activity, in the order shown, with the words by which its lessons are found. */
  activities: Readonly<Record<string, readonly string[]>>;
}

export const ACTIVITY_KINDS: readonly ActivityKind[] = [
  {
    key: "art",
    subjectNames: ["هنر"],
    chipLabel: "فعالیت(های) هنری",
    activities: {
      نقاشی: ["نقاشی", "لکه", "رنگ", "چاپ"],
      طراحی: ["طراحی", "طرح", "تقارن"],
      کاردستی: ["کاردستی", "کاغذ", "مقوا", "گل رس", "حجم‌سازی", "شکل‌سازی"],
      "تئاتر و نمایش": ["نمایش", "تئاتر", "قصه", "لحن", "نقالی", "شخصیت"],
    },
  },
  {
    key: "sport",
    subjectNames: ["ورزش"],
    chipLabel: "فعالیت(های) ورزشی",
    activities: {
      "حرکات پایه": ["حرکات پایه", "لیلی", "پرش", "جهش", "تعادل"],
      "بازی با توپ": ["توپ", "بادکنک", "راکت", "ضربه‌زدن"],
      "دو و پرش": ["دویدن", "دوی", "پرش", "لیلی", "استقامت", "طناب"],
      "نرمش و کشش": ["نرمش", "کشش", "انعطاف", "گرم", "سردکردن"],
    },
  },
];

export function activityKindOf(subjectName: string): ActivityKind | undefined {
  return ACTIVITY_KINDS.find((kind) => kind.subjectNames.includes(subjectName));
}
