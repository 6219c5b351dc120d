import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "@/testing/render";
import { until } from "@/testing/until";
import { useLaterView } from "./use-later-view";

const Sheet = ({ open }: { open: boolean }) => <p>{open ? "باز" : "بسته"}</p>;

function Host({ load, open }: { load: () => Promise<typeof Sheet>; open: boolean }) {
  const View = useLaterView(load, open);
  return (
    <>
      <h1>صفحه</h1>
      {View && <View open={open} />}
    </>
  );
}

test("the script comes ahead of time, the view with the first wish, and it may close by itself", async () => {
  const load = vi.fn(async () => Sheet);
  const { rerender } = render(<Host load={load} open={false} />);
  await until(() => expect(load).toHaveBeenCalledOnce());
  await expect.element(page.getByText("بسته")).not.toBeInTheDocument();
  rerender(<Host load={load} open />);
  await expect.element(page.getByText("باز")).toBeVisible();
  rerender(<Host load={load} open={false} />);
  await expect.element(page.getByText("بسته")).toBeVisible();
  expect(load).toHaveBeenCalledOnce();
});

test("a script that can't be had leaves the page alone, and the view comes as soon as it can", async () => {
  const load = vi.fn(async () => Sheet).mockRejectedValueOnce(new TypeError("Failed to fetch"));
  render(<Host load={load} open />);
  await expect.element(page.getByText("باز")).toBeVisible();
  await expect.element(page.getByRole("heading", { name: "صفحه" })).toBeVisible();
});
