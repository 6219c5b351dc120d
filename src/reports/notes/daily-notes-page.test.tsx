import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { ReadOnlyModeError } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { freshDatabase } from "@/testing/database";
import { installSpeech } from "@/testing/fake-speech";
import { render } from "@/testing/render";
import { seedClassroom } from "@/testing/seed";
import { DailyNotesPage } from "./daily-notes-page";

freshDatabase();

const notes = () => page.getByRole("article");
const button = (name: string) => page.getByRole("button", { name, exact: true });
const DAY = "2026-11-08";

async function seedNotes() {
  const { id } = await seedClassroom();
  for (const [date, text] of [
    [DAY, "دیروز"],
    ["2026-11-09", "امروز"],
    ["2026-11-07", " "],
  ] as const) {
    await repositories.dailyNote.upsert(id, date, text);
  }
  return () => repositories.dailyNote.getByClassroomAndDate(id, DAY);
}

test("a note is corrected in its place, and a refused save keeps what was typed", async () => {
  const stored = await seedNotes();
  render(<DailyNotesPage />);
  await expect.element(notes().first()).toHaveTextContent("دوشنبه ۱۸ آبان ۱۴۰۵امروز");
  expect(notes().elements()).toHaveLength(2);

  await button("ویرایش").nth(1).click();
  const field = page.getByRole("textbox");
  await expect.element(field).toHaveFocus();
  await userEvent.fill(field, "   ");
  await button("ذخیره").click();
  await userEvent.fill(field, " کلاس خوب بود\n");
  vi.spyOn(repositories.dailyNote, "upsert").mockRejectedValueOnce(new ReadOnlyModeError("dailyNotes"));
  await button("ذخیره").click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("ذخیره نشد — دوباره تلاش کن");
  expect((await stored())?.content).toBe("دیروز");
  await button("ذخیره").click();
  await expect.element(notes().nth(1)).toHaveTextContent("یکشنبه ۱۷ آبان ۱۴۰۵کلاس خوب بود");
  expect((await stored())?.content).toBe("کلاس خوب بود");
});

test("what is being typed into a note stays when another tab empties the note", async () => {
  const stored = await seedNotes();
  render(<DailyNotesPage />);
  await button("ویرایش").nth(1).click();
  await userEvent.fill(page.getByRole("textbox"), "کلاس خوب بود");
  await repositories.dailyNote.upsert((await stored())?.classroomId ?? "", "2026-11-09", "");
  await repositories.dailyNote.upsert((await stored())?.classroomId ?? "", DAY, "");
  await expect.poll(() => notes().elements().length).toBe(1);
  await button("ذخیره").click();
  await expect.element(page.getByRole("textbox")).not.toBeInTheDocument();
  expect((await stored())?.content).toBe("کلاس خوب بود");
});

test("a note that is saved as it was opened stays as another tab has written it since", async () => {
  const stored = await seedNotes();
  render(<DailyNotesPage />);
  await button("ویرایش").nth(1).click();
  await repositories.dailyNote.upsert((await stored())?.classroomId ?? "", DAY, "دیروز، و گل آورد");
  await button("ذخیره").click();
  await expect.element(notes().nth(1)).toHaveTextContent("دیروز، و گل آورد");
  expect((await stored())?.content).toBe("دیروز، و گل آورد");
});

test("a deleted note leaves its day an empty one, and a refused deletion says so", async () => {
  const stored = await seedNotes();
  render(<DailyNotesPage />);
  await button("حذف").nth(1).click();
  const sheet = page.getByRole("dialog");
  vi.spyOn(repositories.dailyNote, "upsert").mockRejectedValueOnce(new ReadOnlyModeError("dailyNotes"));
  await sheet.getByRole("button", { name: "حذف" }).click();
  await expect.element(sheet.getByRole("alert")).toHaveTextContent("حذف نشد — دوباره تلاش کن");
  await sheet.getByRole("button", { name: "حذف" }).click();
  await expect.poll(() => notes().elements().length).toBe(1);
  expect(await stored()).toMatchObject({ content: "", deletedAt: null });
});

test("a Persian voice reads a note until she stops it", async () => {
  const speech = installSpeech("fa-IR");
  await seedNotes();
  render(<DailyNotesPage />);
  await button("خواندن یادداشت").first().click();
  expect(speech.spoken[0]?.text).toBe("امروز");
  speech.spoken[0]?.onstart?.();
  await button("توقف خواندن").click();
  expect(speech.cancel).toHaveBeenCalled();
});

test("notes that can't be read don't look like none", async () => {
  await seedNotes();
  vi.spyOn(repositories.dailyNote, "getByClassroom").mockRejectedValueOnce(new Error("broken"));
  render(<DailyNotesPage />);
  await expect.element(page.getByRole("alert")).toHaveTextContent("خطا در بارگذاری اطلاعات");
});
