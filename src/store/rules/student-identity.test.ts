import { expect, test } from "vitest";
import {
  isNationalCodeCopy,
  isRawShamsiBirthdate,
  parseBirthdateCell,
  personIdOf,
  shamsiBirthdateCell,
} from "./student-identity";

test.each([
  ["a number without the code's leading zeros", 12345, "0000012345", true],
  ["a number that differs in the last digit", 12345, "0000012346", false],
  ["any text of ten digits", " ۱۲۳۴۵۶۷۸۹۰ ", undefined, true],
  ["a number of ten digits that is no copy", 1234567890, "0987654321", false],
  ["a short text", "۱۲", "0000000012", true],
  ["a short text without a code", "12", "", false],
  ["nothing", undefined, "0012345678", false],
  ["an empty text", " ", "0012345678", false],
])("%s: national code or not", (_, studentNumber, nationalCode, isCopy) => {
  expect(isNationalCodeCopy(studentNumber, nationalCode)).toBe(isCopy);
});

test.each([
  ["1385/6/31", "2006-09-22"],
  [" ۱۳۸۵/۰۵-۰۳ ", "2006-07-25"],
  ["2006/7/5", "2006-07-05"],
  ["1403/12/30", "2025-03-20"],
  ["1404/12/30", undefined],
  ["2025-02-29", undefined],
  ["1385-13-01", undefined],
  ["85/6/31", undefined],
  ["1600/01/01", undefined],
  ["", undefined],
])("the birthdate cell «%s» reads as %s", (cell, birthdate) => {
  expect(parseBirthdateCell(cell)).toBe(birthdate);
});

test.each([
  ["2006-09-22", "1385/06/31"],
  ["1850-01-01", "1850-01-01"],
  ["2006-02-31", "2006-02-31"],
  ["1385/06/31", "1385/06/31"],
  ["", ""],
  [undefined, undefined],
])("the birthdate %s is shown as %s", (birthdate, cell) => {
  expect(shamsiBirthdateCell(birthdate)).toBe(cell);
});

test.each([
  ["1385/05/03", true],
  ["۱۳۸۵/۵/۳", true],
  ["1385-06-31", true],
  ["1385-05-03", false],
  ["2006-07-25", false],
  ["1385/13/01", false],
  ["unknown", false],
])("%s was stored as typed: %s", (birthdate, isRaw) => {
  expect(isRawShamsiBirthdate(birthdate)).toBe(isRaw);
});

test("a person without an id of their own goes by the row's", () => {
  expect(personIdOf({ id: "row", personId: "person" })).toBe("person");
  expect(personIdOf({ id: "row" })).toBe("row");
  expect(personIdOf(null)).toBeUndefined();
});
