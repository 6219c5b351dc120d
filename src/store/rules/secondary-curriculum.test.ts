import { expect, test } from "vitest";
import { SECONDARY_BRANCHES } from "./grades";
import { SECONDARY_SUBJECT_STYLE, secondaryCurriculumOf } from "./secondary-curriculum";

const lists = [
  ...[7, 8, 9].map((grade) => secondaryCurriculumOf(grade)),
  ...[10, 11, 12].flatMap((grade) =>
    SECONDARY_BRANCHES.map(({ value }) => secondaryCurriculumOf(grade, value)),
  ),
];
const names = [...new Set(lists.flat().map(([name]) => name))].sort();

test("each grade and branch has its official number of subjects and hours", () => {
  const sizes = lists.map((list) => [list.length, list.reduce((sum, [, hours]) => sum + hours, 0)]);
  expect(sizes).toEqual([
    ...[7, 8, 9].map(() => [13, 30]),
    ...[
      [16, 39],
      [16, 39],
      [17, 39],
      [19, 41],
    ],
    ...[
      [18, 39],
      [17, 39],
      [17, 39],
      [20, 40],
    ],
    ...[
      [14, 35],
      [13, 35],
      [15, 35],
      [16, 35],
    ],
  ]);
});

test("every subject has a colour and an icon, and no other name has", () => {
  expect(Object.keys(SECONDARY_SUBJECT_STYLE).sort()).toEqual(names);
  expect(names).toHaveLength(49);
});

test("subject names are spelled with Persian letters, and joined where the stored ones are", () => {
  expect(names.filter((name) => !/^[آابپتجحخدذرزسشصضطظعغفقکگلمنوهیئ\u200c ]+$/.test(name))).toEqual([]);
  expect(names.filter((name) => name.includes("\u200c"))).toEqual([
    "تفکر و سواد رسانه\u200cای",
    "جامعه\u200cشناسی",
    "جریان\u200cشناسی اندیشه\u200cهای معاصر",
    "روان\u200cشناسی",
    "زمین\u200cشناسی",
    "زیست\u200cشناسی",
    "پیام\u200cهای آسمان",
  ]);
});

test("no list without a branch in the upper grades, nor for elementary ones", () => {
  expect([
    secondaryCurriculumOf(10),
    secondaryCurriculumOf(5, "math"),
    secondaryCurriculumOf(13, "math"),
  ]).toEqual([[], [], []]);
  expect(secondaryCurriculumOf(9, "math").slice(-2)).toEqual([
    ["آمادگی دفاعی", 2],
    ["تربیت بدنی", 2],
  ]);
});
