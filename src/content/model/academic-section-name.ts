const NAMES = ["مهر", "آبان", "آذر", "دی", "بهمن", "اسفند", "فروردین", "اردیبهشت"];

/** A school year's lessons come in eight sections, named after its months. */
export function academicSectionName(section: number): string {
  return NAMES[section - 1] ?? `بخش ${section}`;
}
