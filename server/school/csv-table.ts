import { normalizeTopicSearch } from "@/content/model/topic-search";
import { decodeCsvBytes, detectDelimiter, splitCsvLine } from "@/store/rules/csv-text";
import { toLatinDigits } from "@/store/rules/digits";

export interface CsvRow<Column extends string> {
  /** As the spreadsheet counts: the header and empty lines too. */
  line: number;
  /** Without the blanks around them; empty where the file lacks the column. */
  cells: Record<Column, string>;
}

interface CsvTable<Column extends string> {
  rows: CsvRow<Column>[];
  has(column: Column): boolean;
}

/** Offices and keyboards differ in letters, blanks and digits: names and codes are compared in this form. */
export const comparable = (text: string) => normalizeTopicSearch(toLatinDigits(text));

/** The rows under the header, by the names of their columns; or what is wrong with the whole file. */
export function readCsvTable<Column extends string>(
  bytes: Uint8Array,
  required: readonly Column[],
  optional: readonly Column[] = [],
): CsvTable<Column> | string {
  const text = decodeCsvBytes(bytes);
  if (text === undefined) return "can't be read. Save it as CSV UTF-8.";
  const records = recordsOf(text);
  if (!records) return "has a quotation mark that is never closed.";
  const [header = "", ...rest] = records;
  const delimiter = detectDelimiter(header);
  const split = (record: string) => splitCsvLine(record, delimiter).map(clean);

  const names = split(header).map(comparable);
  const placeOf = (column: Column) => names.indexOf(comparable(column));
  const missing = required.filter((column) => placeOf(column) < 0);
  if (missing.length > 0) return `lacks the column ${missing.map((name) => `"${name}"`).join(", ")}.`;

  const places = [...required, ...optional].map((column) => [column, placeOf(column)] as const);
  const rows = rest.flatMap((record, index) => {
    const cells = split(record);
    if (cells.every((cell) => cell === "")) return [];
    const named = places.map(([column, place]) => [column, cells[place] ?? ""]);
    return [{ line: index + 2, cells: Object.fromEntries(named) }];
  });
  return { rows, has: (column) => placeOf(column) >= 0 };
}

/** A cell may go over several lines. Undefined when one never ends. */
function recordsOf(text: string): string[] | undefined {
  const records: string[] = [];
  let isOpen = false;
  for (const line of text.split(/\r\n|\r|\n/)) {
    records.push(isOpen ? `${records.pop()}\n${line}` : line);
    if (line.split('"').length % 2 === 0) isOpen = !isOpen;
  }
  return isOpen ? undefined : records;
}

/** Without the marks that turn the direction of writing, and the apostrophe that a spreadsheet puts before a "+". */
function clean(cell: string): string {
  return cell
    .replace(/[\ufeff\u200e\u200f\u202a-\u202e\u2066-\u2069]/g, "")
    .replace(/\p{Cc}/gu, " ")
    .trim()
    .replace(/^'/, "");
}
