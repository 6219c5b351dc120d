/** The file can't be read as a class list. Its message tells the teacher why. */
export class CsvReadError extends Error {
  override readonly name = "CsvReadError";
}
