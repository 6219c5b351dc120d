import { expect, test } from "vitest";
import { sanitizeText } from "./sanitize-text";

test.each([
  ["کد ملی ۰۰۱۲۳۴۵۶۷۸ و 09121234567", "کد ملی [عدد] و [عدد]"],
  ["سال ٠٠١٢ و کلاس 305", "سال [عدد] و کلاس 305"],
  ["نمره‌ی «علی رضایی» و 'زهرا»", "نمره‌ی […] و […]"],
  ["it's مریم\nit's زهرا", "it's مریم\nit's زهرا"],
  ["به a.b+c@mail.example.ir نوشتم", "به [ایمیل] نوشتم"],
  ["(https://x/student?id=ab&name=ali) باز نشد", "(https://x/student?[…]) باز نشد"],
  [undefined, ""],
  ["ا".repeat(400), `${"ا".repeat(300)}…`],
])("%s", (text, expected) => {
  expect(sanitizeText(text)).toBe(expected);
});
