const CODE = /^[a-z][a-z0-9_]{0,39}$/;

/** Whether a text may stand in the log: it names a case and can hold nothing of the teacher's. */
export function isCode(value: unknown): value is string {
  return typeof value === "string" && CODE.test(value);
}

/** One line for each event. Only numbers and codes get into it. */
export function syncLog(
  event: string,
  numbers: Readonly<Record<string, number | null | undefined>>,
  codes: Readonly<Record<string, string | undefined>> = {},
): void {
  const shown = Object.entries(codes).filter(([, value]) => isCode(value));
  const finite = Object.entries(numbers).filter(([, value]) => Number.isFinite(value));
  console.info(
    "[dorvik:sync]",
    event,
    JSON.stringify(Object.fromEntries(finite)) + shown.map(([key, value]) => ` ${key}=${value}`).join(""),
  );
}
