import { expect, test } from "vitest";
import { OfficeFiles } from "./office-files";
import { readLists } from "./read-lists";

function read(texts: Record<string, string | Uint8Array>) {
  const files = new OfficeFiles((name) => {
    const content = texts[name];
    return typeof content === "string" ? new TextEncoder().encode(content) : content;
  });
  const lists = readLists(files);
  const { mistakes, warnings } = files;
  return { ...lists, mistakes, warnings };
}

const CLASSES = "کد کلاس,نام کلاس,پایه,رشته\n3A,سوم الف,۳,\n10T,دهم تجربی,دهم,علوم تجربی";
const STUDENTS = "کد کلاس,شماره دانش‌آموزی,نام,نام خانوادگی";
const TEACHERS = "کد کلاس,موبایل,درس‌ها";
const TIMETABLE = "کد کلاس,روز,زنگ ۱,زنگ ۲,زنگ ۳,زنگ ۴,زنگ ۵";

/** As a spreadsheet saves "Unicode text". */
function utf16(text: string): Uint8Array {
  return new Uint8Array(new Uint16Array([0xfeff, ...Array.from(text, (sign) => sign.charCodeAt(0))]).buffer);
}

test("an office's files are read in whatever form its spreadsheet has saved them", () => {
  const { mistakes, warnings, classes, students, sealsSchoolFile, teachers, alternates } = read({
    // The columns in another order, Arabic letters, semicolons, a remark over two lines, an empty line.
    "classes.csv": CLASSES,
    "students.csv": `نام خانوادگی;نام;شماره دانش آموزي;توضیح;کد کلاس;کد ملی;تاریخ تولد (شمسی);موبایل مادر;موبایل دانش‌آموز;نیاز ویژه;وضعیت خانوادگی
احمدي;زهرا;007;"از مشهد
آمده; تازه";3a;12345679;۱۳۹۶/۱/۲;9350000001;'+98 912 000 0002;کندآموز / مرزی، آسيب بينايي;فوت پدر

کریمی;سارا;8;;۳A;1234567890;;;;;`,
    "teachers.csv": utf16(`کد کلاس\tموبایل\tدرس‌ها\n3A\t۰۹۱۲۱۲۳۴۵۶۷\t\n10T\t9121234567\tزیست شناسی، شیمی`),
    "timetable.csv": `${TIMETABLE}\n3A,سه شنبه,فارسی,هنر / ورزش,/ ریاضی,علوم / علوم,`,
  });
  expect(mistakes).toEqual([]);
  expect(warnings).toEqual(["students.csv, line 4: the check digit of the national code is wrong."]);
  expect(students.get("7")).toEqual({
    classCode: "3a",
    content: {
      firstName: "زهرا",
      lastName: "احمدی",
      parentPhone: "09350000001",
      parentPhoneOwner: "mother",
      extraPhones: [{ owner: "student", number: "09120000002" }],
      birthdate: "2017-03-22",
    },
    secrets: {
      nationalCode: "0012345679",
      specialNeeds: ["borderline", "visualImpairment"],
      familyStatus: { parentsStatus: "fatherDeceased" },
    },
  });
  expect(sealsSchoolFile).toBe(true);
  expect(teachers).toEqual([
    { classCode: "3a", phone: "09121234567", subjectIds: [] },
    { classCode: "10t", phone: "09121234567", subjectIds: [expect.any(String), expect.any(String)] },
  ]);
  expect(alternates).toBe(true);
  const weeks = classes.get("3a")?.cells?.map((cell) => [cell.dayOfWeek, cell.lessonOrder, cell.weekParity]);
  expect(weeks).toEqual([
    [4, 1, null],
    [4, 2, "odd"],
    [4, 2, "even"],
    [4, 3, "even"],
    [4, 4, null],
  ]);
});

test("all mistakes are told at once, each with the spreadsheet's own line", () => {
  const { mistakes } = read({
    "classes.csv": `${CLASSES}\n\n3a,سوم ب,3,\n,,13,\n10R,دهم,10,تجربی`,
    "students.csv": `${STUDENTS},تاریخ تولد (شمسی),نیاز ویژه,وضعیت خانوادگی
3A,1,زهرا,احمدی,1396/13/1,چپ‌دست,مجرد
3B,01,,کریمی,,,
3A,,سارا,کریمی,,,`,
    "teachers.csv": `${TEACHERS}\n3A,02112345678,\n3A,09121234567,نجوم\n3A,9121234567,`,
    "timetable.csv": `${TIMETABLE}\n3A,شنبه,شیمی,,,,\n3A,شنبه,,,,,\n3A,جمعه,,,,,`,
  });
  expect(mistakes).toEqual([
    'classes.csv, line 5: the class code "3a" is used twice.',
    'classes.csv, line 6: "کد کلاس" is empty.',
    'classes.csv, line 6: "نام کلاس" is empty.',
    'classes.csv, line 6: the application has no grade "13".',
    'classes.csv, line 7: the application has no branch "تجربی".',
    `students.csv, line 2: the date "1396/13/1" can't be read.`,
    'students.csv, line 2: the application has no special need "چپ‌دست".',
    'students.csv, line 2: the application has no family status "مجرد".',
    'students.csv, line 3: the student\'s number "01" is used twice.',
    'students.csv, line 3: "نام" is empty.',
    `students.csv, line 3: the class "3B" isn't in classes.csv.`,
    'students.csv, line 4: "شماره دانش‌آموزی" is empty.',
    `teachers.csv, line 2: "02112345678" isn't a mobile number.`,
    'teachers.csv, line 3: the application has no subject "نجوم" for the class "سوم ب".',
    "teachers.csv, line 4: there is an earlier line for the same class and teacher.",
    'timetable.csv, line 2: the application has no subject "شیمی" for the class "سوم ب".',
    "timetable.csv, line 3: there is an earlier line for the same class and day.",
    'timetable.csv, line 4: the application has no school day "جمعه".',
  ]);
});

test.each([
  ["a missing file", {}, ["classes.csv is missing.", "students.csv is missing.", "teachers.csv is missing."]],
  [
    "missing columns, without a remark on every line",
    {
      "classes.csv": "کلاس,پایه\n3A,3",
      "students.csv": `${STUDENTS}\n3A,1,زهرا,احمدی`,
      "teachers.csv": TEACHERS,
    },
    ['classes.csv lacks the column "کد کلاس", "نام کلاس".'],
  ],
  [
    "a quotation mark that swallows the rest",
    { "classes.csv": CLASSES, "students.csv": `${STUDENTS}\n3A,1,"زهرا,احمدی`, "teachers.csv": TEACHERS },
    ["students.csv has a quotation mark that is never closed."],
  ],
])("%s", (_, files, expected) => {
  expect(read(files).mistakes).toEqual(expected);
});
