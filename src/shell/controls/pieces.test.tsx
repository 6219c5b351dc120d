import { Pencil } from "lucide-react";
import { useState } from "react";
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "@/testing/render";
import { AcademicYear } from "./academic-year";
import { Fold } from "./fold";
import { ListRow } from "./list-row";
import { ProgressBar } from "./progress-bar";
import { RowAction } from "./row-action";

test("a fold brings its content with the first opening and keeps what was typed in it", async () => {
  render(
    <Fold title="یادداشت">
      <input aria-label="متن" />
    </Fold>,
  );
  const toggle = page.getByRole("button", { name: "یادداشت" });
  expect(document.querySelector("input")).toBeNull();
  await toggle.click();
  await page.getByRole("textbox").fill("سلام");
  await toggle.click();
  await expect.element(toggle).toHaveAttribute("aria-expanded", "false");
  await expect.element(page.getByLabelText("متن")).not.toBeVisible();
  await toggle.click();
  await expect.element(page.getByRole("textbox")).toHaveValue("سلام");
});

test("a fold opens for an error inside and doesn't close when it is mended", async () => {
  const fold = (hasError: boolean) => (
    <Fold title="نشانی" hasError={hasError}>
      <p>کوچه</p>
    </Fold>
  );
  const { rerender } = render(fold(false));
  rerender(fold(true));
  await page.getByRole("button", { name: "نشانی" }).click();
  await expect.element(page.getByText("کوچه")).toBeVisible();
  rerender(fold(false));
  await expect.element(page.getByText("کوچه")).toBeVisible();
});

function Row({ onEdit }: { onEdit: () => void }) {
  const [isOpen, setOpen] = useState(false);
  return (
    <ul className="card rows">
      <ListRow
        mark={<span data-testid="mark">۱</span>}
        title="غایب"
        detail="۱۵ آبان"
        end={<RowAction icon={Pencil} label="ویرایش" onClick={onEdit} />}
        isOpen={isOpen}
        onClick={() => setOpen(!isOpen)}
      >
        <button type="button" onClick={onEdit}>
          ثبت علت
        </button>
      </ListRow>
    </ul>
  );
}

test("a row is pressed wherever no action of its own stands", async () => {
  let edits = 0;
  render(<Row onEdit={() => edits++} />);
  const row = page.getByRole("button", { name: "غایب ۱۵ آبان" });
  await page.getByRole("button", { name: "ویرایش" }).click();
  await expect.element(row).toHaveAttribute("aria-expanded", "false");
  // The middle of the mark, where the row's own area lies above it.
  await userEvent.click(page.getByTestId("mark"), { force: true });
  await page.getByRole("button", { name: "ثبت علت" }).click();
  await expect.element(row).toHaveAttribute("aria-expanded", "true");
  expect(edits).toBe(2);
});

test.each([
  ["half", 7, 14, "50"],
  ["more than all", 15, 14, "100"],
  ["nothing of nothing", 0, 0, "0"],
])("a bar shows %s", async (_, value, max, percent) => {
  render(<ProgressBar label="ریاضی" value={value} max={max} />);
  await expect.element(page.getByRole("progressbar")).toHaveAttribute("aria-valuenow", percent);
});

test.each(["", "5A, ", "کلاس "])("the earlier year stands at the right after «%s»", (before) => {
  const { container } = render(
    <p dir="rtl">
      {before}
      <AcademicYear>۱۴۰۵-۱۴۰۶</AcademicYear>
    </p>,
  );
  const text = container.querySelector("bdi")?.firstChild ?? expect.fail();
  const placeOf = (start: number) => {
    const range = new Range();
    range.setStart(text, start);
    range.setEnd(text, start + 4);
    return range.getBoundingClientRect().left;
  };
  expect(placeOf(0)).toBeGreaterThan(placeOf(5));
});
