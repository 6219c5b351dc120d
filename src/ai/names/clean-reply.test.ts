import { expect, test } from "vitest";
import { cleanPlainText, parseLooseJson } from "./clean-reply";

test.each([
  ["a label", " پاسخ: سلام ", "سلام"],
  ["a label before a fence", "بفرمایید:\n```json\nمتن پیام: سلام\n```\nامیدوارم خوب باشد", "سلام"],
  ["a fence that nobody closes", "```json\nسلام", "سلام"],
  ["a label's word inside the text", "این پاسخ: سلام", "این پاسخ: سلام"],
])("%s", (_, reply, text) => {
  expect(cleanPlainText(reply)).toBe(text);
});

const ENTRIES = [{ a: "x}]" }, { a: 'y"[' }, { a: "z" }];
const CUT = `${JSON.stringify(ENTRIES).slice(0, -1)}, {"a": "نیمه`;

test.each([
  ["in a fence", '```json\n{"a": 1}\n```', { a: 1 }],
  ["between two sentences", `این هم فهرست: ${JSON.stringify(ENTRIES)} موفق باشی`, ENTRIES],
  ["cut off in its fourth entry", CUT, ENTRIES],
  ["cut off behind a lead-in and a fence", `خروجی:\n\`\`\`json\n${CUT}`, ENTRIES],
  ["empty", "[]", []],
])("a list or an object %s", (_, reply, value) => {
  expect(parseLooseJson(reply)).toEqual(value);
});

test.each(["هیچ جفتی پیدا نشد", '{"title": "نیمه', '["نیمه'])("%s is none", (reply) => {
  expect(() => parseLooseJson(reply)).toThrow(`(طول متن: ${reply.length} کاراکتر)`);
});
