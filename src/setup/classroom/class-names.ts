/** Ready names for a classroom. */
export const DEFAULT_CLASSROOM_NAMES: readonly string[] = [
  "فردوسی",
  "سعدی",
  "حافظ",
  "مولوی",
  "خیام",
  "نظامی",
  "عطار",
  "رودکی",
  "ابن‌سینا",
  "فارابی",
  "انسانیت",
  "امید",
  "مهربانی",
  "دانش",
  "خرد",
  "آزادگی",
];

/** Any of them but the current one. */
export function randomClassroomName(current = ""): string {
  const names = DEFAULT_CLASSROOM_NAMES.filter((name) => name !== current);
  return names[Math.floor(Math.random() * names.length)] ?? current;
}
