/** A school year's lessons come in eight sections, one for each month. */
export const SECTION_MONTH_NAMES: Readonly<Record<number, string>> = {
  1: "مهر",
  2: "آبان",
  3: "آذر",
  4: "دی",
  5: "بهمن",
  6: "اسفند",
  7: "فروردین",
  8: "اردیبهشت",
};

export function academicSectionName(section: number): string {
  return SECTION_MONTH_NAMES[section] ?? `بخش ${section}`;
}
