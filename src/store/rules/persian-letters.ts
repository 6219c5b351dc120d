/** Arabic keyboards have a yeh and a kaf of their own, which look alike and compare as different. */
export function toPersianLetters(text: string): string {
  return text.replace(/[\u064a\u0649]/g, "\u06cc").replaceAll("\u0643", "\u06a9");
}
