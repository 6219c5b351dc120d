/** By code units, as the database orders its keys. Date and time texts sort by time this way. */
export function compareText(a: string, b: string): number {
  return a < b ? -1 : a > b ? 1 : 0;
}

/** Rows of an old file or another device may lack their date; they count as the oldest. */
type Dated = { date: string | null | undefined };

export function byOldestDate(a: Dated, b: Dated): number {
  return compareText(a.date ?? "", b.date ?? "");
}

export function byNewestDate(a: Dated, b: Dated): number {
  return compareText(b.date ?? "", a.date ?? "");
}
