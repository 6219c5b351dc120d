import { expect, test } from "vitest";
import { dropField, dropFirst, dropLast, fitToBudget } from "./fit-to-budget";

interface Data {
  old: string[];
  fresh: string[];
  note?: string | undefined;
}

const data: Data = { old: ["1", "2", "3", "4"], fresh: ["5", "6"], note: "7" };
const steps = [
  dropFirst<Data, "old">("old", "old"),
  dropField<Data, "note">("note", "note"),
  dropLast<Data, "fresh">("fresh", "fresh"),
];
const render = ({ old, fresh, note = "" }: Data) => [...old, ...fresh, note].join("");

test.each([
  [7, "1234567", []],
  [5, "34567", ["old", "old"]],
  [2, "56", ["old", "old", "old", "old", "note"]],
  [1, "5", ["old", "old", "old", "old", "note", "fresh"]],
])(
  "in a room of %i no more is dropped than must be, and the least important first",
  (room, prompt, dropped) => {
    const result = fitToBudget(data, render, room, steps);
    expect(result).toMatchObject({ prompt, dropped, fits: true });
    expect(render(result.ctx)).toBe(prompt);
    expect(render(data)).toBe("1234567");
  },
);

test("what doesn't fit even so comes back and says so", () => {
  expect(fitToBudget(data, () => "too long", 3, steps)).toMatchObject({ prompt: "too long", fits: false });
});
