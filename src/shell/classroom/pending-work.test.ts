import { afterEach, expect, test } from "vitest";
import { buildPendingWorkWarning, getPendingWork, hasPendingWork, registerPendingWork } from "./pending-work";

let withdrawals: (() => void)[] = [];
const register = (key: string, label: string) => {
  const withdraw = registerPendingWork(key, label);
  withdrawals.push(withdraw);
  return withdraw;
};
afterEach(() => {
  for (const withdraw of withdrawals) withdraw();
  withdrawals = [];
});

test("the warning names all unsaved work in the order in which it began", () => {
  register("meeting", "جلسه‌ی والدین ثبت‌نشده");
  register("homework", "تکلیف");
  register("meeting", "جلسه");
  expect(buildPendingWorkWarning(getPendingWork())).toBe(
    "جلسه، تکلیف هنوز ثبت نشده است. با تعویض کلاس، این کار ناتمام رها می‌شود.",
  );
});

test("a key registered twice is gone after the first withdrawal", () => {
  const withdraw = register("meeting", "جلسه");
  register("meeting", "جلسه‌ی دوم");
  withdraw();
  expect(hasPendingWork()).toBe(false);
  expect(buildPendingWorkWarning(getPendingWork())).toBeNull();
});
