/** Texts are compared in this form, because keyboards differ in their Persian letters and few write the zero-width non-joiner. */
export function normalizeTopicSearch(text: string): string {
  return text
    .replace(/\u200c/g, " ")
    .replace(/[\u064a\u0649]/g, "\u06cc")
    .replace(/\u0643/g, "\u06a9")
    .replace(/\s+/g, " ")
    .trim()
    .toLowerCase();
}
