import { expect, test } from "./journey";
import { press, setUpClass } from "./wizard";

/** A Saturday, with two periods of Persian, and the day after it. */
const FIRST_DAY = new Date("2026-10-03T07:50:00+03:30");
const SECOND_DAY = new Date("2026-10-04T07:50:00+03:30");

test("a new teacher of a grade without lesson plans records her whole first day, and goes on the next", async ({
  page,
}) => {
  const lesson = (subject: string) => {
    const card = page.getByRole("article", { name: subject, exact: true });
    return { card, topic: card.getByRole("heading", { level: 3 }) };
  };
  await page.clock.setFixedTime(FIRST_DAY);
  await page.goto("/");
  await setUpClass(page, "چهارم");
  await press(page, "شروع استفاده از دورویک معلم");
  await page.getByRole("link", { name: "تدریس و درس‌های امروز" }).click();

  const next = new Map<string, string>();
  for (const subject of ["فارسی", "ریاضی", "علوم", "هنر"]) {
    const { card, topic } = lesson(subject);
    const first = await topic.innerText();
    await card.getByRole("button", { name: "ثبت تدریس" }).click();
    await press(page, "هیچ‌کدام");
    await expect(topic).not.toHaveText(first);
    next.set(subject, await topic.innerText());
  }
  await expect(page.getByText("همه‌ی تدریس‌های امروز ثبت شد")).toBeVisible();
  // Nobody has written plans for this grade, so none are promised.
  await expect(page.getByRole("link", { name: /طرح درس/ })).toHaveCount(0);

  await page.clock.setFixedTime(SECOND_DAY);
  await page.goto("/lesson-today");
  for (const subject of ["فارسی", "ریاضی", "علوم"]) {
    await expect(lesson(subject).topic).toHaveText(next.get(subject) ?? "");
  }
  await expect(lesson("ورزش").card.getByRole("button", { name: "ثبت تدریس" })).toBeVisible();
});
