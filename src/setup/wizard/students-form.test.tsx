import { beforeEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { useOnboardingStore } from "@/shell/classroom/onboarding-store";
import { loadAnew } from "@/testing/load-anew";
import { render } from "@/testing/render";
import { StudentsForm } from "./students-form";

beforeEach(() => useOnboardingStore.getState().reset());

async function enter(firstName: string, lastName: string) {
  await page.getByRole("textbox", { name: "نام", exact: true }).fill(firstName);
  await page.getByRole("textbox", { name: "نام خانوادگی" }).fill(lastName);
  await userEvent.keyboard("{Enter}");
}
const names = () => useOnboardingStore.getState().students.map((student) => student.lastName);

test("a name that is there already is taken at the second press, also when a phone wrote other letters", async () => {
  render(<StudentsForm />);
  await enter("علی", " کریمی ");
  expect(names()).toEqual(["کریمی"]);
  await enter("علی", "كريمي");
  await expect.element(page.getByRole("alert")).toBeVisible();
  expect(names()).toHaveLength(1);
  await userEvent.keyboard("{Enter}");
  expect(names()).toEqual(["کریمی", "كريمي"]);

  await page.getByRole("button", { name: "حذف علی کریمی" }).click();
  expect(names()).toEqual(["كريمي"]);
});

test("the list outlives the page, also beside what is no student, and ends with the setup", async () => {
  render(<StudentsForm />);
  await enter("علی", "کریمی");
  const load = async () => {
    const path = "shell/classroom/onboarding-store.ts";
    const { useOnboardingStore: store } =
      await loadAnew<typeof import("@/shell/classroom/onboarding-store")>(path);
    return store.getState();
  };
  expect(await load()).toMatchObject({ students: [{ lastName: "کریمی" }], mode: "initial" });
  sessionStorage.setItem(
    "onboarding_students",
    '[null, {"firstName": 1}, {"firstName": "علی", "lastName": "کریمی"}]',
  );
  expect((await load()).students).toHaveLength(1);
  useOnboardingStore.getState().reset();
  expect((await load()).students).toEqual([]);
});

test("a typed name that wasn't added comes along, one that is there already doesn't", async () => {
  render(<StudentsForm />);
  await enter("علی", "کریمی");
  await page.getByRole("textbox", { name: "نام", exact: true }).fill("زهرا");
  await page.getByRole("textbox", { name: "نام خانوادگی" }).fill("محمدی");
  await page.getByRole("button", { name: "ادامه" }).click();
  await page.getByRole("button", { name: "ادامه" }).click();
  expect(names()).toEqual(["کریمی", "محمدی"]);
});

test("half a name is not taken", async () => {
  render(<StudentsForm />);
  await enter("علی", " ");
  await expect.element(page.getByText("نام و نام خانوادگی هر دو لازم است.")).toBeVisible();
  expect(names()).toEqual([]);
});
