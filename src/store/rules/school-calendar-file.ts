import { isDateText, isNonEmptyText, isRecord } from "./untrusted";

export interface CalendarOccasion {
  id: string;
  label: string;
  /** Other names by which a lesson plan may call it. */
  aliases: string[];
  kind: "solar" | "lunar";
  /** A day off for schools. Only this says so: the summer is a long occasion and no holiday. */
  isHoliday: boolean;
  /** First and last day, Jalali, YYYY-MM-DD. */
  from: string;
  to: string;
  /** Whether the date is confirmed. */
  verified: boolean;
}

/** One form for the built-in calendar, the published one and the copy kept by the browser. */
export interface SchoolCalendarFile {
  formatVersion: number;
  /** Of two calendars the one whose text sorts later is the newer. */
  generatedAt: string;
  /** The Jalali years whose occasions are complete. */
  coveredYears: number[];
  occasions: CalendarOccasion[];
}

/** Drops single bad occasions; a calendar of which nothing is left is no calendar. */
export function readCalendarFile(value: unknown): SchoolCalendarFile | undefined {
  if (!isRecord(value)) return undefined;
  const { formatVersion, generatedAt, coveredYears, occasions } = value;
  if (typeof formatVersion !== "number" || typeof generatedAt !== "string") return undefined;
  if (!Array.isArray(coveredYears) || !Array.isArray(occasions)) return undefined;
  const years = coveredYears.filter((year) => typeof year === "number");
  const valid = occasions.flatMap((occasion) => readOccasion(occasion) ?? []);
  if (!years.length || (occasions.length && !valid.length)) return undefined;
  return { formatVersion, generatedAt, coveredYears: years, occasions: valid };
}

function readOccasion(value: unknown): CalendarOccasion | undefined {
  if (!isRecord(value)) return undefined;
  const { id, label, aliases, kind, isHoliday, from, to, verified } = value;
  if (!isNonEmptyText(id) || !isNonEmptyText(label) || !Array.isArray(aliases)) return undefined;
  if (kind !== "solar" && kind !== "lunar") return undefined;
  if (typeof isHoliday !== "boolean" || typeof verified !== "boolean") return undefined;
  if (!isDateText(from) || !isDateText(to)) return undefined;
  return { id, label, aliases: aliases.filter(isNonEmptyText), kind, isHoliday, from, to, verified };
}
