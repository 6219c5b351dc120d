import { toPersianLetters } from "@/store/rules/persian-letters";

/** Spellings of one name meet in this form, whatever keyboard or model wrote them. */
export function normalizeForNames(text: string): string {
  return toPersianLetters(text)
    .replace(/\u06c0/g, "ه")
    .replace(/[\u064b-\u065f\u0670\u0640]/g, "")
    .replace(/[\u200d-\u200f]/g, "")
    .replace(/\u200c+/g, "\u200c");
}

/** The words of a text as they read without their zero-width non-joiners, which some people write and others don't. */
export function joinedWords(text: string): string[] {
  return normalizeForNames(text).replaceAll("\u200c", "").trim().split(/\s+/);
}
