import { type CsvRow, readCsvTable } from "./csv-table";

export interface OfficeRow<Column extends string> extends CsvRow<Column> {
  /** Notes a mistake in this line and goes on: the office hears of all of them at once. */
  refuse(message: string): void;
  /** Notes what should be looked at, but stops nothing. */
  warn(message: string): void;
}

/** The files that a school's office has sent in, and what is wrong with them. */
export class OfficeFiles {
  readonly mistakes: string[] = [];
  readonly warnings: string[] = [];
  readonly #read: (file: string) => Uint8Array | undefined;

  constructor(read: (file: string) => Uint8Array | undefined) {
    this.#read = read;
  }

  /** Undefined when it can't be used. */
  open<Column extends string>(file: string, required: readonly Column[], optional?: readonly Column[]) {
    const table = this.openIfSent(file, required, optional);
    if (table === null) this.mistakes.push(`${file} is missing.`);
    return table ?? undefined;
  }

  /** Null when the office doesn't send it. */
  openIfSent<Column extends string>(file: string, required: readonly Column[], optional?: readonly Column[]) {
    const bytes = this.#read(file);
    if (!bytes) return null;
    const table = readCsvTable(bytes, required, optional);
    if (typeof table === "string") {
      this.mistakes.push(`${file} ${table}`);
      return undefined;
    }
    const rows = table.rows.map((row): OfficeRow<Column> => {
      const place = `${file}, line ${row.line}`;
      return {
        ...row,
        refuse: (message) => this.mistakes.push(`${place}: ${message}`),
        warn: (message) => this.warnings.push(`${place}: ${message}`),
      };
    });
    return { rows, has: table.has };
  }
}
