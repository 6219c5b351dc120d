import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "@/testing/render";
import { MaterialChips } from "./material-chips";

const items = [" مداد ", "مداد", "", ...Array.from({ length: 9 }, (_, place) => `وسیله‌ی ${place}`)];

test("eight materials are shown, each once, and the last chip tells of the others", async () => {
  const onToggle = vi.fn();
  const { rerender } = render(<MaterialChips items={items} showAll={false} onToggle={onToggle} />);
  expect(page.getByRole("listitem").all()).toHaveLength(9);
  await page.getByRole("button", { name: "و ۲ مورد دیگر" }).click();
  expect(onToggle).toHaveBeenCalledOnce();
  rerender(<MaterialChips items={items} showAll />);
  expect(page.getByRole("listitem").all()).toHaveLength(10);
});

test.each([
  ["مداد و کتاب", "dices"],
  ["دفتر نقاشی", "book-open"],
  ["چسب مایع", "scissors"],
  ["خط‌کش", "backpack"],
])("%s has the icon of %s", (material, icon) => {
  const { container } = render(<MaterialChips items={[material]} showAll />);
  expect(container.querySelector("svg")?.classList).toContain(`lucide-${icon}`);
});
