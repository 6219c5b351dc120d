/** Opens or closes a quoted span; the two need not match. */
const QUOTED = /[«"'`][^«»"'`\n]{1,200}[»"'`]/g;

/** Takes out of a text what could name or reach a person. */
export function sanitizeText(text: string | null | undefined, limit = 300): string {
  const masked = (text ?? "")
    .replace(QUOTED, "[…]")
    .replace(/[0-9]{4,}/g, "[عدد]")
    .replace(/[۰-۹٠-٩]{4,}/g, "[عدد]")
    .replace(/[\w.+-]+@[\w.-]+\.\w+/g, "[ایمیل]")
    .replace(/([?&])[^\s)]*/g, "$1[…]");
  return masked.length > limit ? `${masked.slice(0, limit)}…` : masked;
}
