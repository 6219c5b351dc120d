export type CsvCell = string | number | null | undefined;

/** Spreadsheets recognise the encoding by the mark at the start. */
export function csvText(rows: readonly (readonly CsvCell[])[]): string {
  return `\uFEFF${rows.map((cells) => `${cells.map(escapeCsvCell).join(",")}\r\n`).join("")}`;
}

/** What a spreadsheet would take for a formula gets an apostrophe, which turns it into a text. */
export function escapeCsvCell(value: CsvCell): string {
  const text = String(value ?? "");
  const safe = /^[=+\-@\t\r]/.test(text) ? `'${text}` : text;
  return /[",\r\n]/.test(safe) ? `"${safe.replaceAll('"', '""')}"` : safe;
}
