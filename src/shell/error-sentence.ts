const PERSIAN = /[\u0600-\u06ff]/;

/** What the teacher reads of a failed action: the error's own sentence where it has one for her, else the screen's. */
export function errorSentence(error: unknown, fallback: string): string {
  return error instanceof Error && PERSIAN.test(error.message) ? error.message : fallback;
}
