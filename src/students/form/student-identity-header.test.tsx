import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { createBaseEntity } from "@/store/core/ids";
import type { SpecialNeed, Student } from "@/store/core/records";
import { render } from "@/testing/render";
import { StudentIdentityHeader } from "./student-identity-header";

const toggle = page.getByRole("button", { name: "نمایش بیشتر" });

function show(fields: Partial<Student>) {
  const student: Student = {
    ...createBaseEntity(),
    personId: "person",
    classroomId: "classroom",
    firstName: "ستایش",
    lastName: "اسدی",
    isActive: true,
    ...fields,
  };
  return render(<StudentIdentityHeader student={student} avatar={<i />} />).container;
}

test("the details unfold in a fixed order, the school's own record last and without its notes", async () => {
  const container = show({
    parentPhone: "09121234567",
    nationalCode: "1234567891",
    birthdate: "2013-08-05",
    familyStatus: { parentsStatus: "divorced", primaryGuardian: "مادربزرگ", notes: "دوشنبه‌ها پیش پدر است" },
    specialNeeds: ["gifted", "dyslexia" as SpecialNeed],
    schoolFile: { familyStatus: { parentsStatus: "together", notes: "محرمانه" }, specialNeeds: ["adhd"] },
  });
  expect(container.textContent).toBe("ستایش اسدیشماره: ۰۹۱۲۱۲۳۴۵۶۷نمایش بیشتر");

  await toggle.click();
  await expect
    .element(page.getByRole("button", { name: "نمایش کمتر" }))
    .toHaveAttribute("aria-expanded", "true");
  expect(Array.from(container.querySelectorAll("p, .badge"), (line) => line.textContent)).toEqual([
    "شماره: ۰۹۱۲۱۲۳۴۵۶۷",
    "کد ملی: ۱۲۳۴۵۶۷۸۹۱",
    "تاریخ تولد: ۱۴ مرداد ۱۳۹۲",
    "وضعیت خانوادگی: والدین جدا از هم (طلاق) · سرپرست: مادربزرگ",
    "دوشنبه‌ها پیش پدر است",
    "ویژگی‌های خاص: تیزهوش / استعداد برتر · dyslexia",
    "ثبت مدرسه",
    "وضعیت خانوادگی: زندگی با هر دو والدین",
    "ویژگی‌های خاص: بیش‌فعالی / نقص توجه",
  ]);
});

test("a national code alone, or an empty list of needs, has nothing to unfold", async () => {
  const container = show({ nationalCode: "1234567891", specialNeeds: [] });
  await expect.element(page.getByRole("heading", { name: "ستایش اسدی" })).toBeVisible();
  expect(container.querySelector("button")).toBeNull();
});
