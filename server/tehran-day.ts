const format = new Intl.DateTimeFormat("en-CA", { timeZone: "Asia/Tehran", dateStyle: "short" });

/** The calendar day of the teachers, like 2026-10-10. */
export const tehranDayOf = (milliseconds: number) => format.format(milliseconds);
