import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { getPendingWork } from "@/shell/classroom/pending-work";
import { render } from "@/testing/render";
import { until } from "@/testing/until";
import { StudentForm } from "./student-form";

type FormProps = Parameters<typeof StudentForm>[0];

const field = (name: string) => page.getByRole("textbox", { name, exact: true });
const press = (name: string) => page.getByRole("button", { name, exact: true }).click();
const mainNumber = field("شماره‌ی اصلی");

function show(props: Partial<FormProps> = {}) {
  const onSubmit = vi.fn<FormProps["onSubmit"]>();
  render(
    // The room for the navigation, without which the save button would cover the last sections.
    <div className="pb-40">
      <StudentForm isLoading={false} {...props} onSubmit={onSubmit} />
    </div>,
  );
  return {
    onSubmit,
    async submit() {
      await press("ذخیره");
      await until(() => expect(onSubmit).toHaveBeenCalled());
      return onSubmit.mock.lastCall?.[0];
    },
  };
}

async function fillNames() {
  await field("نام").fill("زهرا");
  await field("نام خانوادگی").fill("محمدی");
}

const EMPTY = {
  firstName: "زهرا",
  lastName: "محمدی",
  parentName: undefined,
  parentPhone: undefined,
  parentPhoneOwner: undefined,
  extraPhones: [],
  nationalCode: undefined,
  birthdate: undefined,
  specialNeeds: undefined,
  familyStatus: undefined,
};

test("hands on everything that was typed and chosen, in folded sections too", async () => {
  const form = show();
  await fillNames();
  expect(getPendingWork()).toHaveLength(1);
  await field("نام پدر").fill("رضا");
  await mainNumber.fill("09121234567");
  await press("افزودن شماره");
  await press("مادر");
  await expect.element(field("شماره مادر")).toHaveFocus();
  await userEvent.keyboard("09351234567");
  await field("کد ملی").fill("1234567891");

  await press("ویژگی‌های خاص (اختیاری)");
  await page.getByText("تیزهوش / استعداد برتر").click();
  await page.getByText("آسیب بینایی").click();
  await press("ویژگی‌های خاص (اختیاری)");
  await press("وضعیت خانوادگی (اختیاری)");
  await field("سرپرست اصلی (در صورت تفاوت با پدر/مادر)").fill("خاله");
  await expect.element(page.getByText("تا وضعیت زندگی را انتخاب نکنی")).toBeVisible();
  await press("وضعیت زندگی: انتخاب نشده");
  await press("سایر");
  await press("وضعیت خانوادگی (اختیاری)");
  await press("ویژگی‌های خاص (اختیاری)");
  await expect.element(page.getByRole("checkbox", { name: "آسیب بینایی" })).toBeChecked();
  await expect.element(page.getByRole("checkbox", { name: "بیش‌فعالی / نقص توجه" })).not.toBeChecked();

  expect(await form.submit()).toEqual({
    ...EMPTY,
    parentName: "رضا",
    parentPhone: "09121234567",
    parentPhoneOwner: "father",
    extraPhones: [{ owner: "mother", number: "09351234567" }],
    nationalCode: "1234567891",
    specialNeeds: ["gifted", "visualImpairment"],
    familyStatus: { parentsStatus: "other", primaryGuardian: "خاله", notes: undefined },
  });
});

test("what is left empty is handed on as cleared, and notes without a living situation are none", async () => {
  const form = show({
    defaultValues: {
      ...EMPTY,
      parentPhone: "09121234567",
      parentPhoneOwner: "mother",
      extraPhones: [{ owner: "student", number: "09351234567" }],
      birthdate: "2013-08-05",
    },
  });
  await mainNumber.clear();
  await press("حذف این شماره");
  await press("پاک کردن تاریخ");
  await press("افزودن شماره");
  await press("پدر");
  await press("وضعیت خانوادگی (اختیاری)");
  await field("یادداشت").fill("سه‌شنبه‌ها دیر می‌آید");
  expect(await form.submit()).toEqual(EMPTY);
});

test("what was stored travels through sections that were never opened", async () => {
  const ownerOfNewerVersion = "guardian" as never;
  const stored = {
    ...EMPTY,
    parentPhone: "09121234567",
    parentPhoneOwner: ownerOfNewerVersion,
    extraPhones: [{ owner: ownerOfNewerVersion, number: "09351234567" }],
    specialNeeds: ["adhd" as const],
    familyStatus: { parentsStatus: "divorced" as const, primaryGuardian: undefined, notes: "با مادر" },
  };
  expect(await show({ defaultValues: stored }).submit()).toEqual(stored);
});

const PHONE_MESSAGE = "شماره موبایل باید با ۰۹ شروع شده و ۱۱ رقم باشد";
test.each([
  ["نام", "ز", "نام باید حداقل ۲ کاراکتر باشد"],
  ["نام", "ز".repeat(51), "نام نباید بیشتر از ۵۰ کاراکتر باشد"],
  ["نام خانوادگی", "", "نام خانوادگی باید حداقل ۲ کاراکتر باشد"],
  ["شماره‌ی اصلی", "0912123456", PHONE_MESSAGE],
  ["شماره‌ی اصلی", "02122334455", PHONE_MESSAGE],
  ["شماره‌ی اصلی", "۰۹۱۲", PHONE_MESSAGE],
  ["کد ملی", "123456789", "کد ملی باید ۱۰ رقم باشد"],
])("refuses %s «%s» with its reason and leads back to the field", async (name, text, message) => {
  const form = show();
  await fillNames();
  await field(name).fill(text);
  await press("ذخیره");
  await expect.element(field(name)).toHaveAccessibleDescription(message);
  await expect.element(field(name)).toHaveFocus();
  await expect.element(field(name)).toHaveValue(text);
  expect(form.onSubmit).not.toHaveBeenCalled();
});

test("numbers may be typed with any digits, and are stored with 0-9", async () => {
  const form = show();
  await fillNames();
  await field("شماره‌ی اصلی").fill("۰۹۱۲۱۲۳۴۵۶۷");
  await field("کد ملی").fill("٠٠١٢٣٤٥٦٧٩");
  expect(await form.submit()).toMatchObject({ parentPhone: "09121234567", nationalCode: "0012345679" });
});

test("a folded section opens for a text that is too long, and stays open while it is mended", async () => {
  show({
    defaultValues: { ...EMPTY, familyStatus: { parentsStatus: "together", notes: "ب".repeat(501) } },
  });
  await press("ذخیره");
  await expect.element(field("یادداشت")).toHaveFocus();
  await userEvent.keyboard("{Backspace}");
  await expect.element(field("یادداشت")).not.toHaveAttribute("aria-invalid");
  await expect.element(field("یادداشت")).toHaveFocus();
});

test("warns of an impossible national code while it is typed, and takes it", async () => {
  const form = show();
  await fillNames();
  await field("کد ملی").fill("1234567890");
  await expect
    .element(field("کد ملی"))
    .toHaveAccessibleDescription("این کد ملی معتبر به نظر نمی‌رسد؛ دوباره نگاه کن");
  expect(await form.submit()).toMatchObject({ nationalCode: "1234567890" });
});

test("every number has an owner of its own", async () => {
  show({ defaultValues: { parentPhoneOwner: "mother" } });
  const options = () => page.getByRole("dialog").getByRole("button").elements().slice(1);
  await press("افزودن شماره");
  await expect.poll(() => options().map((option) => option.textContent)).toEqual(["پدر", "دانش‌آموز"]);
  await press("پدر");
  await press("شماره مادر");
  await expect.poll(() => options().map((option) => option.textContent)).toEqual(["مادر", "دانش‌آموز"]);
  await press("دانش‌آموز");
  await press("افزودن شماره");
  await press("مادر");
  await expect.element(page.getByText("حداکثر ۳ شماره")).toBeVisible();
});

test("a main number that comes later is not the father's, too", async () => {
  const extraPhones = [{ owner: "father" as const, number: "09121234567" }];
  const form = show({ defaultValues: { ...EMPTY, extraPhones } });
  await mainNumber.fill("09351234567");
  expect(await form.submit()).toMatchObject({ parentPhoneOwner: "mother", extraPhones });
});

test("what the school holds is shown, not changed, and never stops a save", async () => {
  const form = show({
    defaultValues: { firstName: "آ", lastName: "محمدی", nationalCode: "12345" },
    schoolLock: { name: true, nationalCode: true },
    schoolFile: { specialNeeds: ["adhd"] },
  });
  for (const name of ["نام", "نام خانوادگی", "کد ملی"]) {
    await expect.element(field(name)).toHaveAttribute("readonly");
  }
  await expect
    .element(field("نام"))
    .toHaveAccessibleDescription("از فهرست مدرسه؛ فقط‌خواندنی (اصلاحش با مدرسه است)");
  await expect.element(page.getByText("ویژگی‌های خاص: بیش‌فعالی / نقص توجه")).toBeVisible();
  await mainNumber.fill("09121234567");
  expect(await form.submit()).toMatchObject({ firstName: "آ", parentPhone: "09121234567" });
});

test("one need is explained at a time", async () => {
  show();
  await press("ویژگی‌های خاص (اختیاری)");
  await press("توضیح «بیش‌فعالی / نقص توجه»");
  await press("توضیح «اختلال طیف اوتیسم»");
  await expect.element(page.getByText("نیاز به روتین ثابت")).toBeVisible();
  await expect.element(page.getByText("بی‌قراری حرکتی")).not.toBeVisible();
});
