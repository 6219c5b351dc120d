export const timeOf = (milliseconds: number) => new Date(milliseconds).toISOString();

/** The newest at the end. What came from outside must not steer the operator's terminal. */
export function printable(texts: string[], none: string): string {
  const text = texts.reverse().join("\n\n") || none;
  return text.replace(/(?!\n)\p{Cc}/gu, "");
}
