import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { render } from "@/testing/render";
import { until } from "@/testing/until";
import { useWrite } from "./use-write";

function Form({ save, onAnswer }: { save: () => Promise<unknown>; onAnswer: (isDone: boolean) => void }) {
  const { isBusy, error, run } = useWrite();
  return (
    <>
      <button type="button" aria-busy={isBusy} onClick={async () => onAnswer(await run(save, "ذخیره نشد"))}>
        ذخیره
      </button>
      {error && <p role="alert">{error}</p>}
    </>
  );
}

test("one save at a time, a failure says so, and only a stored one is answered with true", async () => {
  let settle = { resolve: () => {}, reject: () => {} };
  const save = vi.fn(() => new Promise<void>((resolve, reject) => (settle = { resolve, reject })));
  const onAnswer = vi.fn();
  render(<Form save={save} onAnswer={onAnswer} />);
  const button = page.getByRole("button").element() as HTMLButtonElement;

  button.click();
  button.click();
  await until(() => expect(onAnswer.mock.calls).toEqual([[false]]));
  await expect.element(page.getByRole("button")).toHaveAttribute("aria-busy", "true");
  settle.reject();
  await expect.element(page.getByRole("alert")).toHaveTextContent("ذخیره نشد");
  expect(onAnswer.mock.calls).toEqual([[false], [false]]);

  button.click();
  await expect.element(page.getByRole("alert")).not.toBeInTheDocument();
  settle.resolve();
  await until(() => expect(onAnswer).toHaveBeenLastCalledWith(true));
  await expect.element(page.getByRole("button")).toHaveAttribute("aria-busy", "false");
  expect(save).toHaveBeenCalledTimes(2);
});
