import { expect, test } from "vitest";
import { CSV_ENCODING_ERROR_TEXT, type ExistingStudent, parseStudentCsv } from "./parse-student-csv";
import { STUDENT_CSV_HEADERS, studentCsvFile } from "./student-csv-file";

const HEADER = STUDENT_CSV_HEADERS.join(",");
const utf8 = (text: string) => new TextEncoder().encode(text);

function read(file: Uint8Array | string, existing: ExistingStudent[] = []) {
  const bytes = typeof file === "string" ? utf8(file) : file;
  return parseStudentCsv(bytes, { existing, className: "چهارم الف" });
}

/** The student of a file with one line, whose cells are given by the place of their column. */
function readOne(cells: Record<number, string>) {
  const line = STUDENT_CSV_HEADERS.map((_, index) => cells[index] ?? ["", "زهرا", "محمدی"][index] ?? "");
  return read(`${HEADER}\n${line.join(",")}`).rows[0];
}

function utf16(text: string, isLittleEndian: boolean): Uint8Array {
  const view = new DataView(new ArrayBuffer(text.length * 2));
  for (let index = 0; index < text.length; index++) {
    view.setUint16(index * 2, text.charCodeAt(index), isLittleEndian);
  }
  return new Uint8Array(view.buffer);
}

/** As a spreadsheet writes it, with the Arabic yeh in the place of the Persian one, which the code page lacks. */
function arabicCodePage(text: string): Uint8Array {
  const characters = new TextDecoder("windows-1256").decode(
    Uint8Array.from({ length: 256 }, (_, byte) => byte),
  );
  return Uint8Array.from(text.replaceAll("ی", "ي"), (character) => {
    const byte = characters.indexOf(character);
    if (byte < 0) throw new Error(`The code page has no ${character}.`);
    return byte;
  });
}

const LIST = `${HEADER}\r\n,علی,کریمی,1234567891,12,1392/5/14,رضا,09121234567,,\r\n\r\n,زهرا,"ابوالفضلی, نژاد",,,,,,,\r\n,,,,,,,,,\r\n`;

test.each<[string, (text: string) => Uint8Array | string]>([
  ["UTF-8 with its mark", (text) => `\uFEFF${text}`],
  ["UTF-8", (text) => text],
  ["UTF-16 with its mark", (text) => utf16(`\uFEFF${text}`, true)],
  ["UTF-16", (text) => utf16(text, true)],
  ["UTF-16 the other way round", (text) => utf16(`\uFEFF${text}`, false)],
  ["the Windows Arabic code page", arabicCodePage],
  ["semicolons", (text) => text.replaceAll(/,(?! )/g, ";")],
  ["tabs and old line ends", (text) => text.replaceAll(/,(?! )/g, "\t").replaceAll("\r\n", "\r")],
])("reads a list in %s", (_, encode) => {
  expect(read(encode(LIST))).toMatchObject({
    ok: true,
    rows: [
      {
        line: 2,
        classroomName: "چهارم الف",
        firstName: "علی",
        lastName: "کریمی",
        nationalCode: "1234567891",
        studentNumber: 12,
        birthdate: "2013-08-05",
        parentName: "رضا",
        parentPhone: "09121234567",
      },
      { line: 3, firstName: "زهرا", lastName: "ابوالفضلی, نژاد", parentPhone: undefined },
    ],
    duplicates: [],
  });
});

test("what is written comes back as it was", () => {
  const student = {
    firstName: 'زهرا "گلی"',
    lastName: "محمدی, نژاد",
    nationalCode: "0012345679",
    studentNumber: 7,
    birthdate: "2013-08-05",
    parentPhone: "+982188776655",
  };
  const file = studentCsvFile([
    { classroomName: "پنجم ب", ...student, parentName: "=HYPERLINK()", specialNeeds: "adhd، gifted" },
  ]);
  expect(file.name).toBe("dorvik-students-1.csv");
  expect(file.body).toBe(
    `\uFEFF${HEADER}\r\nپنجم ب,"زهرا ""گلی""","محمدی, نژاد",0012345679,7,1392/05/14,'=HYPERLINK(),'+982188776655,adhd، gifted,\r\n`,
  );
  expect(read(file.body).rows).toEqual([
    {
      line: 2,
      classroomName: "پنجم ب",
      ...student,
      parentName: "'=HYPERLINK()",
      specialNeeds: "adhd، gifted",
    },
  ]);
});

test.each([
  ["Persian digits and spaces in a phone", { 7: "۰۹۱۲ ۱۲۳ ۴۵۶۷" }, { parentPhone: "09121234567" }],
  ["a phone whose zero a spreadsheet has dropped", { 7: "9121234567" }, { parentPhone: "09121234567" }],
  ["a phone that is none", { 7: "ندارد" }, { parentPhone: "ندارد" }],
  ["Persian digits in a national code", { 3: "۱۲۳۴۵۶۷۸۹۱" }, { nationalCode: "1234567891" }],
  ["a national code without its zeros", { 3: "12345679" }, { nationalCode: "0012345679" }],
  ["a short number that no zeros make a code", { 3: "12345678" }, { nationalCode: "12345678" }],
  ["a code with a wrong check digit", { 3: "1234567890" }, { nationalCodeSuspect: true }],
  ["a Gregorian birthdate", { 5: "2013-08-05" }, { birthdate: "2013-08-05" }],
  [
    "a birthdate the wrong way round",
    { 5: "14/5/1392" },
    { birthdate: undefined, birthdateUnreadable: true },
  ],
  ["a student number in Persian digits", { 4: "۱۲۳" }, { studentNumber: 123 }],
  ["the national code as student number", { 3: "12345", 4: "12345" }, { studentNumber: undefined }],
  ["a student number with a letter", { 4: "۱۲ب" }, { studentNumber: undefined }],
])("takes %s", (_, cells, fields) => {
  expect(readOne(cells)).toMatchObject(fields);
});

test.each<[string, Uint8Array | string, string]>([
  ["nothing", "", "فایل بدون هیچ داده‌ای رسید (۰ بایت)."],
  ["blank lines", "\r\n \n", "فایل خالی است؛ هیچ سطری در آن نیست."],
  [
    "a picture",
    Uint8Array.from({ length: 400 }, (_, index) => (index * 89) % 31 || 7),
    CSV_ENCODING_ERROR_TEXT,
  ],
  ["a header alone", `${HEADER}\n,,,,,,,,,\n`, "فایل فقط سرآیند دارد و هیچ دانش‌آموزی نیست"],
  ["a missing column", HEADER.replace("کد ملی,", ""), "ستون «کد ملی» پیدا نشد"],
  ["changed places", HEADER.replace("کلاس,نام,", "نام,کلاس,"), "ستون‌ها به ترتیب دیگری‌اند"],
  [
    "a student without a last name",
    `${HEADER}\n,زهرا,محمدی\n\n,,,,,,,,,\n,علی`,
    "ردیف ۴: نام یا نام خانوادگی خالی است.",
  ],
])("refuses %s and says why", (_, file, reason) => {
  const result = read(file);
  expect(result.ok || result.error).toContain(reason);
  expect(result.rows).toEqual([]);
});

test("a header typed by hand, guarded and with a remark behind it, is still one", () => {
  const header = HEADER.replace("کلاس", "'كلاس").replace("نام خانوادگی", " نام  خانوادگي");
  expect(read(`${header},توضیح\n,زهرا,محمدی`).rows).toHaveLength(1);
});

test("the preview counts whom the file repeats and whom the classroom has, by name or by code", () => {
  const existing = [{ firstName: "علی", lastName: "کریمی", nationalCode: "1234567891" }];
  const lines = [",علي,كريمي", ",رضا,وحیدی,۱۲۳۴۵۶۷۸۹۱", ",زهرا,محمدی", ",زهرا , محمدی", ",سارا,محمدی"];
  const { duplicates } = read([HEADER, ...lines].join("\n"), existing);
  expect(duplicates.map((row) => row.line)).toEqual([2, 3, 5]);
});
