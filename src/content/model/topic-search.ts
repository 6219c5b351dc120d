import { toLatinDigits } from "@/store/rules/digits";
import { toPersianLetters } from "@/store/rules/persian-letters";

/** Texts are compared in this form, because keyboards differ in their letters and digits and few write the zero-width non-joiner. */
export function normalizeTopicSearch(text: string | null | undefined): string {
  return toLatinDigits(toPersianLetters(text ?? ""))
    .replace(/\u200c/g, " ")
    .replace(/\s+/g, " ")
    .trim()
    .toLowerCase();
}
