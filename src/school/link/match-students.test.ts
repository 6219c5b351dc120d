import { expect, test } from "vitest";
import type { Student } from "@/store/core/records";
import { initialChoice, mergeLooksWrong, pairsFrom, planMatch } from "./match-students";

const base = { createdAt: "", updatedAt: "", deletedAt: null, version: 1, isActive: true, classroomId: "c" };
const own = (id: string, firstName: string, lastName: string, nationalCode?: string): Student => ({
  ...base,
  id,
  personId: id,
  firstName,
  lastName,
  ...(nationalCode && { nationalCode }),
});
const listed = (id: string, firstName: string, lastName: string, hasNationalCode = false) => ({
  id,
  firstName,
  lastName,
  hasNationalCode,
});

test("only what the server knows is taken without asking, and namesakes are never guessed", () => {
  const mine = [
    own("m-person", "زهرا", "احمدی"),
    own("m-yeh", "علي", "ژیان"),
    own("m-code", "مریم", "رضایی", "1"),
    own("m-twin-1", "سارا", "کریمی"),
    own("m-twin-2", "سارا", "کریمی"),
    own("m-one", "نرگس", "قاسمی"),
    own("m-parts", "علی رضا", "احمدی"),
    own("m-alone", "رضا", "موسوی"),
  ];
  const plan = planMatch(
    [
      listed("person", "زهرا سادات", "احمدی"),
      listed("yeh", " علی", "ژیان"),
      listed("code", "مریم", "رضایی", true),
      listed("twins", "سارا", "کریمی"),
      listed("one-1", "نرگس", "قاسمی"),
      listed("one-2", "نرگس", "قاسمی"),
      listed("parts", "علی", "رضا احمدی"),
      listed("unsure", "رضا", "موسوی"),
      listed("elsewhere", "رضا", "نادری"),
    ],
    mine,
    {
      pairs: [
        { orgStudentId: "person", studentRecordId: "m-person", method: "person" },
        { orgStudentId: "elsewhere", studentRecordId: "of another classroom", method: "bidx" },
      ],
      ambiguous: ["unsure", "person"],
    },
  );
  expect(plan.rows.map(({ school, rule, suggested }) => [school.id, rule, suggested])).toEqual([
    ["person", "person", "m-person"],
    ["yeh", "name", "m-yeh"],
    ["code", "name", "m-code"],
    ["twins", "ambiguous", null],
    ["one-1", "ambiguous", null],
    ["one-2", "ambiguous", null],
    ["parts", "added", null],
    ["unsure", "ambiguous", null],
    ["elsewhere", "added", null],
  ]);
  expect(plan.rows.filter(({ codeMismatch }) => codeMismatch).map(({ school }) => school.id)).toEqual([
    "code",
  ]);
  expect(plan.unmatchedMine).toEqual(["m-twin-1", "m-twin-2", "m-one", "m-parts", "m-alone"]);

  const choice = initialChoice(plan);
  expect([...choice].filter(([, id]) => id)).toEqual([["person", "m-person"]]);
  choice.set("yeh", "m-yeh").set("twins", "m-twin-2").set("person", "m-alone");
  expect(pairsFrom(plan, choice)).toEqual([
    { orgStudentId: "person", studentRecordId: "m-alone", method: "manual" },
    { orgStudentId: "yeh", studentRecordId: "m-yeh", method: "name" },
    { orgStudentId: "twins", studentRecordId: "m-twin-2", method: "manual" },
  ]);
  expect(pairsFrom(plan, new Map())).toHaveLength(1);
  choice.set("code", "m-yeh");
  expect(() => pairsFrom(plan, choice)).toThrow("هر دانش‌آموز تو فقط یک جفت دارد");
});

test.each([
  [true, 0, 10, 6, true],
  [true, 0, 10, 5, false],
  [true, 6, 10, 6, false],
  [true, 0, 10, 0, false],
  [false, 0, 10, 10, false],
])(
  "same grade %s, %d pairs, %d added, %d stay: looks wrong is %s",
  (sameGrade, paired, added, stays, wrong) => {
    expect(mergeLooksWrong({ sameGrade, paired, added, stays })).toBe(wrong);
  },
);
