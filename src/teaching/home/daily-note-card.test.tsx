import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { db } from "@/store/core/db";
import { onReadOnlyBlocked, setReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { setPageVisible } from "@/testing/fake-browser";
import { render } from "@/testing/render";
import { seedClassroom } from "@/testing/seed";
import { DailyNoteCard } from "./daily-note-card";

freshDatabase();

const TODAY = "2026-11-09";
const { dailyNote } = repositories;
const field = () => page.getByPlaceholder("یادداشت امروز...");
const sheet = () => page.getByRole("dialog", { name: "یادداشت روز دیگر" });
const dayField = () => sheet().getByPlaceholder("یادداشت این روز...");

let classroomId = "";
const storedOn = async (date: string) => (await dailyNote.getByClassroomAndDate(classroomId, date))?.content;

beforeEach(async () => {
  fixClock(`${TODAY}T08:00:00+03:30`);
  classroomId = (await seedClassroom()).id;
});

function open() {
  return render(<DailyNoteCard classroomId={classroomId} date={TODAY} />);
}

async function chooseDay(day: string) {
  await page.getByRole("button", { name: "یادداشت روز دیگر" }).click();
  await sheet()
    .getByRole("button", { name: /کدام روز/ })
    .click();
  await page.getByRole("group").getByRole("button", { name: day, exact: true }).click();
}

/** From here on only what doesn't wait for a pause in the typing is stored. */
function stretchPause() {
  const { setTimeout } = window;
  const stretched = vi
    .spyOn(window, "setTimeout")
    .mockImplementation(((run: TimerHandler, delay?: number) =>
      setTimeout(run, delay === 800 ? 1_000_000 : delay)) as typeof setTimeout);
  onTestFinished(() => stretched.mockRestore());
}

test("what she types is stored by itself, an emptied note too", async () => {
  open();
  await field().click();
  await userEvent.keyboard("salam");
  await expect.poll(() => storedOn(TODAY)).toBe("salam");
  await field().clear();
  await expect.poll(() => storedOn(TODAY)).toBe("");
});

test("what another tab or device has written shows at once, and the next letter goes on from there", async () => {
  await dailyNote.upsert(classroomId, TODAY, "یک");
  open();
  await expect.element(field()).toHaveValue("یک");
  await dailyNote.upsert(classroomId, TODAY, "یک و دو");
  await expect.element(field()).toHaveValue("یک و دو");
  await field().click();
  await userEvent.keyboard("{End}!");
  await expect.poll(() => storedOn(TODAY)).toBe("یک و دو!");
});

test.each(["the page is hidden", "the card goes", "she leaves the field", "the sheet for other days opens"])(
  "when %s, the note is stored without a pause",
  async (reason) => {
    stretchPause();
    const { rerender } = open();
    await field().fill("سفر فردا");
    if (reason === "the page is hidden") setPageVisible(false);
    if (reason === "the card goes") rerender(null);
    if (reason === "she leaves the field") await userEvent.tab();
    if (reason === "the sheet for other days opens") {
      await chooseDay("۱۸");
      await expect.element(dayField()).toHaveValue("سفر فردا");
    }
    await expect.poll(() => storedOn(TODAY)).toBe("سفر فردا");
  },
);

test("a note that can't be stored says so, and is stored at the next visit", async () => {
  const upsert = vi.spyOn(dailyNote, "upsert");
  upsert.mockRejectedValue(new Error("The disk is full."));
  onTestFinished(() => upsert.mockRestore());
  const { rerender } = open();
  await field().fill("ناهار");
  await expect.element(page.getByRole("alert")).toHaveTextContent("ذخیره نشد — دوباره تلاش کن");
  rerender(null);
  upsert.mockRestore();
  rerender(<DailyNoteCard classroomId={classroomId} date={TODAY} />);
  await expect.element(field()).toHaveValue("ناهار");
  await expect.element(page.getByText("به طور خودکار ذخیره می‌شود")).toBeVisible();
  await expect.poll(() => storedOn(TODAY)).toBe("ناهار");
});

test("a tab that has stored its text leaves the copy of another tab's newer one", async () => {
  const copy = `dorvik-daily-note:${classroomId}:${TODAY}:${TODAY}T08:00:00.000Z`;
  const { upsert } = dailyNote;
  const slow = vi.spyOn(dailyNote, "upsert").mockImplementation(async (...note) => {
    localStorage.setItem(copy, "آفتاب شد");
    return upsert.apply(dailyNote, note);
  });
  onTestFinished(() => slow.mockRestore());
  open();
  await field().fill("باران آمد");
  await expect.poll(() => storedOn(TODAY)).toBe("باران آمد");
  await expect.element(page.getByText("به طور خودکار ذخیره می‌شود")).toBeVisible();
  await new Promise((resolve) => setTimeout(resolve));
  expect(localStorage.getItem(copy)).toBe("آفتاب شد");
  localStorage.removeItem(copy);
});

const later = (seconds: number) => fixClock(`${TODAY}T08:00:0${seconds}+03:30`);

test("a slow tab doesn't put its older text over what another one has stored meanwhile", async () => {
  stretchPause();
  open();
  await field().fill("باران آمد");
  later(2);
  await dailyNote.upsert(classroomId, TODAY, "باران آمد، حیاط خیس است");
  later(4);
  await userEvent.tab();
  await expect.element(field()).toHaveValue("باران آمد، حیاط خیس است");
  expect(await storedOn(TODAY)).toBe("باران آمد، حیاط خیس است");
  await field().fill("آفتاب شد");
  await userEvent.tab();
  await expect.poll(() => storedOn(TODAY)).toBe("آفتاب شد");
});

test("a tab that opens in the middle of the typing doesn't store the half of it later", async () => {
  stretchPause();
  open();
  await field().fill("باران");
  const { rerender } = open();
  later(1);
  await field().first().fill("باران آمد");
  later(2);
  await userEvent.tab();
  await expect.poll(() => storedOn(TODAY)).toBe("باران آمد");
  const storing = vi.spyOn(dailyNote, "upsert");
  rerender(null);
  await storing.mock.results[0]?.value;
  expect(await storedOn(TODAY)).toBe("باران آمد");
});

test("where nothing may be written, only a change tries again", async () => {
  setReadOnlyMode(db.name, true);
  const refused = vi.fn();
  onTestFinished(onReadOnlyBlocked(refused));
  const { rerender } = open();
  await field().fill("ناهار");
  await expect.element(page.getByRole("alert")).toBeVisible();
  await userEvent.tab();
  rerender(null);
  rerender(<DailyNoteCard classroomId={classroomId} date={TODAY} />);
  await expect.element(field()).toHaveValue("");
  expect(refused).toHaveBeenCalledOnce();
  setReadOnlyMode(db.name, false);
  await field().fill("ناهار دیر شد");
  await expect.poll(() => storedOn(TODAY)).toBe("ناهار دیر شد");
});

test("a note that can't be read isn't written over", async () => {
  const read = vi.spyOn(dailyNote, "getByClassroomAndDate");
  read.mockRejectedValue(new Error("The disk is broken."));
  onTestFinished(() => read.mockRestore());
  open();
  await expect.element(page.getByRole("alert")).toHaveTextContent("خطا در بارگذاری اطلاعات");
  await expect.element(field()).not.toBeInTheDocument();
});

test("the card turns to a new day without closing the note of another one", async () => {
  await dailyNote.upsert(classroomId, TODAY, "سفر فردا");
  const { rerender } = open();
  await chooseDay("۱۶");
  await dayField().fill("شنبه‌ی بارانی");
  rerender(<DailyNoteCard classroomId={classroomId} date="2026-11-10" />);
  await expect.element(field()).toHaveValue("");
  await expect.element(dayField()).toHaveValue("شنبه‌ی بارانی");
});

test("each other day keeps its own unsaved text, unless a newer one is stored elsewhere", async () => {
  await dailyNote.upsert(classroomId, "2026-11-07", "شنبه");
  open();
  await chooseDay("۱۶");
  await expect.element(dayField()).toHaveValue("شنبه");
  await dayField().fill("شنبه‌ی بارانی");
  await sheet().getByRole("button", { name: "انصراف" }).click();
  await expect.element(sheet()).not.toBeInTheDocument();
  await chooseDay("۱۷");
  await expect.element(dayField()).toHaveValue("");
  await expect.element(sheet().getByRole("button", { name: "ذخیره" })).toBeDisabled();
  await sheet().getByRole("button", { name: "بستن" }).click();
  await expect.element(sheet()).not.toBeInTheDocument();
  await chooseDay("۱۶");
  await expect.element(dayField()).toHaveValue("شنبه‌ی بارانی");
  await sheet().getByRole("button", { name: "ذخیره" }).click();
  await expect.element(sheet().getByText("یادداشت ذخیره شد")).toBeVisible();
  expect(await storedOn("2026-11-07")).toBe("شنبه‌ی بارانی");
  expect(await storedOn("2026-11-08")).toBeUndefined();

  await dayField().fill("شنبه‌ی");
  await sheet().getByRole("button", { name: "انصراف" }).click();
  await expect.element(sheet()).not.toBeInTheDocument();
  await dailyNote.upsert(classroomId, "2026-11-07", "شنبه‌ی بارانی، دو نفر خیس شدند");
  await chooseDay("۱۶");
  await expect.element(dayField()).toHaveValue("شنبه‌ی بارانی، دو نفر خیس شدند");
});
