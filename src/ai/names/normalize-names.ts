/** Spellings of one name meet in this form, whatever keyboard or model wrote them. */
export function normalizeForNames(text: string): string {
  return text
    .replace(/[\u064a\u0649]/g, "ی")
    .replace(/\u0643/g, "ک")
    .replace(/\u06c0/g, "ه")
    .replace(/[\u064b-\u065f\u0670\u0640]/g, "")
    .replace(/[\u200d-\u200f]/g, "")
    .replace(/\u200c+/g, "\u200c");
}
