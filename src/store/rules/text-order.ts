/** By code units, as the database orders its keys. Date and time texts sort by time this way. */
export function compareText(a: string, b: string): number {
  return a < b ? -1 : a > b ? 1 : 0;
}

type Dated = { date: string };

export function byOldestDate(a: Dated, b: Dated): number {
  return compareText(a.date, b.date);
}

export function byNewestDate(a: Dated, b: Dated): number {
  return compareText(b.date, a.date);
}
