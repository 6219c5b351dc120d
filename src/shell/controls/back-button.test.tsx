import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { installPhone } from "@/testing/fake-phone";
import { render } from "@/testing/render";
import { backOrReplace, registerSheetClose, useAndroidBack } from "./back-button";

function Gate() {
  useAndroidBack();
  return null;
}

test("each press of the phone's button closes the latest overlay, then goes back, then leaves", async () => {
  const phone = installPhone();
  const goBack = vi.spyOn(history, "back").mockImplementation(() => {});
  render(<Gate />);
  const closed: string[] = [];
  const open = (name: string) => {
    const remove = registerSheetClose(() => {
      closed.push(name);
      remove();
    });
    return remove;
  };
  open("sheet");
  const removeSilent = open("closed by its own button");
  open("picker");
  removeSilent();

  await phone.tell("backButton", { canGoBack: true });
  expect(closed).toEqual(["picker"]);
  await phone.tell("backButton", { canGoBack: true });
  expect(closed).toEqual(["picker", "sheet"]);
  expect(goBack).not.toHaveBeenCalled();
  await phone.tell("backButton", { canGoBack: true });
  expect(goBack).toHaveBeenCalledOnce();
  await phone.tell("backButton", { canGoBack: false });
  await expect.poll(() => phone.plugins.App.minimizeApp).toHaveBeenCalledOnce();
  goBack.mockRestore();
});

test("in a browser each close request closes the latest overlay, and nothing is left waiting for one", async () => {
  const closed: string[] = [];
  const open = (name: string) => {
    const remove = registerSheetClose(() => {
      closed.push(name);
      remove();
    });
    return remove;
  };
  open("sheet");
  open("picker");
  // For a desktop browser the key is what the gesture is on a phone.
  await userEvent.keyboard("{Escape}");
  expect(closed).toEqual(["picker"]);
  await userEvent.keyboard("{Escape}");
  expect(closed).toEqual(["picker", "sheet"]);
  open("closed by its own button")();
  await userEvent.keyboard("{Escape}");
  expect(closed).toHaveLength(2);
});

test("after a save the teacher comes back to the page before, or to the fallback after a deep link", async () => {
  const navigate = vi.fn();
  const start = history.state;
  history.pushState({ step: 1 }, "");
  backOrReplace(navigate, "/schedule");
  await expect.poll(() => history.state).toEqual(start);
  expect(navigate).not.toHaveBeenCalled();

  backOrReplace(navigate, "/schedule");
  expect(navigate).toHaveBeenCalledWith("/schedule", { replace: true });
});
