import { expect, test } from "vitest";
import { parseReleaseNotes } from "./release-notes";

test.each([
  ["- ✨ کارنامه", [{ kind: "new", text: "کارنامه" }]],
  ["* 🛠️ چاپ", [{ kind: "fix", text: "چاپ" }]],
  ["* 🛠 چاپ", [{ kind: "fix", text: "چاپ" }]],
  [
    "•  ⚡سریع‌تر\r\n- 🔒 امن‌تر",
    [
      { kind: "improve", text: "سریع‌تر" },
      { kind: "secure", text: "امن‌تر" },
    ],
  ],
  ["- بدون نشان\n-✨ بدون فاصله", [{ kind: "note", text: "بدون نشان" }]],
  ["- ✨\n- ", []],
])("the notes %j hold their changes", (text, items) => {
  expect(parseReleaseNotes(text)?.items).toEqual(items);
});

test("only a line above or among changes is a headline", () => {
  expect(parseReleaseNotes(" مهر آمد\n\n- کارنامه\nپایان ")).toEqual({
    headline: "مهر آمد",
    items: [{ kind: "note", text: "کارنامه" }],
    fallback: "مهر آمد\n\n- کارنامه\nپایان",
  });
  expect(parseReleaseNotes("فقط چند خط\nمتن")).toEqual({ items: [], fallback: "فقط چند خط\nمتن" });
  expect(parseReleaseNotes(null)).toBeNull();
});
