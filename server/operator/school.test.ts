import { expect, test } from "vitest";
import { startOffice, TEACHER } from "../testing/office";
import { operate } from "../testing/operate";
import { readCommand } from "./commands";

test("a school is counted without a trace, taken in, shown and taken out", async () => {
  const { server, send } = await startOffice();
  const none = "No school has sent its lists yet.";
  expect(await send({}, "--check")).toBe(
    "دبستان بهار, 1405: this would change.\n  classes: 2 new\n  students: 3 new\n  teachers: 2 new",
  );
  expect(await operate(server, "school")).toBe(none);
  await send();
  expect(await send()).toContain("classes: as before\n  students: as before\n  teachers: as before");
  expect(await operate(server, "school")).toBe("bahar · دبستان بهار · 1405 · 2 classes · 3 students");
  expect(await operate(server, "school", "--id", "bahar")).toBe(
    [
      "سوم الف · 2 students",
      `  ${TEACHER} · the whole class · no answer yet`,
      "هفتم یک · 1 students",
      `  ${TEACHER} · ریاضی · no answer yet`,
    ].join("\n"),
  );
  await operate(server, "school", "--id", "bahar", "--remove");
  expect(await operate(server, "school")).toBe(none);
});

test("with a single mistake nothing is taken in", async () => {
  const { server, send } = await startOffice();
  const days = "کد کلاس,روز,زنگ ۱,زنگ ۲,زنگ ۳,زنگ ۴,زنگ ۵\n3A,شنبه,هنر / ورزش,,,,";
  await expect(send({ "teachers.csv": null, "timetable.csv": days })).rejects.toThrow(
    /teachers\.csv is missing\.\ntimetable\.csv: lessons alternate, so --odd-week/,
  );
  expect(await operate(server, "school")).toContain("No school");
});

test("the lessons that alternate begin with the Saturday of the odd week", async () => {
  const { send, signIn } = await startOffice();
  const days = "کد کلاس,روز,زنگ ۱,زنگ ۲,زنگ ۳,زنگ ۴,زنگ ۵\n3A,شنبه,هنر / ورزش,,,,";
  await send({ "timetable.csv": days }, "--odd-week", "1405/07/08");
  const device = await signIn();
  const { offers } = await device.get("offers");
  const { schedule } = await device.get(`offers/${offers[0].offerId}`);
  expect(schedule).toMatchObject({
    rotationAnchor: "2026-09-26",
    cells: [{ weekParity: "odd" }, { weekParity: "even" }],
  });
});

test.each([
  ["lists without a year", ["--id", "a", "--folder", "."], /--year is missing/],
  ["a Gregorian year", ["--id", "a", "--year", "2026", "--folder", "."], /Jalali year/],
  ["an id that no address could hold", ["--id", "بهار", "--year", "1405", "--folder", "."], /--id may hold/],
  [
    "a day that doesn't exist",
    ["--id", "a", "--year", "1405", "--folder", ".", "--odd-week", "1405/13/1"],
    /--odd-week/,
  ],
  ["a folder that isn't there", ["--id", "a", "--year", "1405", "--folder", "nowhere"], /isn't a folder/],
  ["lists that are to be removed", ["--id", "a", "--folder", ".", "--remove"], /--remove goes with/],
  ["everything to be removed", ["--remove"], /--id is missing/],
])("%s is refused before anything is done", (_, args, message) => {
  expect(() => readCommand(["school", ...args])).toThrow(message);
});
