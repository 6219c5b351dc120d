import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { useWrite } from "@/shell/use-write";
import { TeacherError } from "@/store/core/teacher-error";
import { freshDatabase } from "@/testing/database";
import { installPhone } from "@/testing/fake-phone";
import { render } from "@/testing/render";
import { AddNoteForm, type StudentNoteValues } from "./add-note-form";

freshDatabase();

/** Stores notes as the sheets do that hold the form. */
function Host({
  save = async () => {},
  ...form
}: {
  save?: (values: StudentNoteValues) => Promise<void>;
  initialContent?: string;
}) {
  const { isBusy, error, run } = useWrite();
  const submit = (values: StudentNoteValues) => run(() => save(values), "ذخیره نشد");
  return <AddNoteForm studentId="s" isSubmitting={isBusy} error={error} onSubmit={submit} {...form} />;
}

const field = () => page.getByRole("textbox");
const submit = () => page.getByRole("button", { name: "ثبت یادداشت" }).click();

test("a refused note keeps its words and says why; a stored one leaves an empty form", async () => {
  const save = vi
    .fn()
    .mockRejectedValueOnce(new TeacherError("کلاس بایگانی است."))
    .mockResolvedValue(undefined);
  render(<Host save={save} />);
  await submit();
  await expect.element(page.getByText("متن یادداشت الزامی است")).toBeVisible();
  expect(save).not.toHaveBeenCalled();

  await field().fill("امروز خوب بود");
  await submit();
  await expect.element(page.getByText("کلاس بایگانی است.")).toBeVisible();
  await expect.element(field()).toHaveValue("امروز خوب بود");
  await submit();
  await expect.element(field()).toHaveValue("");
  expect(save).toHaveBeenLastCalledWith({ content: "امروز خوب بود", forPrincipal: false });
});

test("what the phone hears is added to what was typed", async () => {
  const phone = installPhone();
  phone.plugins.SpeechRecognition.start.mockResolvedValue({ matches: [" و دقیق "] });
  render(<Host />);
  await field().fill("منظم ");
  await page.getByRole("button", { name: "دیکته‌کردن یادداشت" }).click();
  await expect.element(field()).toHaveValue("منظم و دقیق");
});

test("in a browser, which can't listen, there is no microphone", async () => {
  render(<Host initialContent="قدیم" />);
  await expect.element(page.getByRole("button", { name: "ذخیره تغییرات" })).toBeVisible();
  expect(page.getByRole("button").all()).toHaveLength(1);
});
