import { expect, test } from "./journey";

test("the day's note is one text in all tabs, and whoever leaves right after the last letter loses none", async ({
  page,
  context,
  seeder,
}) => {
  await seeder.evaluate(({ seedClassroom }) => seedClassroom());
  const other = await context.newPage();
  const here = page.getByPlaceholder("یادداشت امروز...");
  const there = other.getByPlaceholder("یادداشت امروز...");
  await page.goto("/home");
  await here.fill("باران آمد");
  await other.goto("/home");
  await expect(there).toHaveValue("باران آمد");

  await there.press("End");
  await there.pressSequentially("، حیاط خیس است");
  await other.getByRole("link", { name: "برنامه", exact: true }).click();
  await page.bringToFront();
  await expect(here).toHaveValue("باران آمد، حیاط خیس است");
  await here.press("End");
  await here.pressSequentially(".");
  await other.bringToFront();
  await other.getByRole("link", { name: "خانه", exact: true }).click();
  await expect(there).toHaveValue("باران آمد، حیاط خیس است.");

  await there.fill("آفتاب شد");
  await other.reload();
  await expect(there).toHaveValue("آفتاب شد");
  await expect(here).toHaveValue("آفتاب شد");
});
