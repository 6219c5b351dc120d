import { expect, onTestFinished, test, vi } from "vitest";
import { replaceProperty } from "@/testing/fake-browser";
import { withLockIfFree } from "./locks";

function otherTab(): Window {
  const frame = document.body.appendChild(document.createElement("iframe"));
  onTestFinished(() => frame.remove());
  const other = frame.contentWindow;
  if (!other) throw new Error("No second window.");
  return other;
}

/** Holds a promise open until told. */
function gate() {
  let open = () => {};
  const opened = new Promise<void>((resolve) => {
    open = resolve;
  });
  return { open, opened };
}

test("while another tab holds the lock the task doesn't run; afterwards it does", async () => {
  const held = gate();
  const taken = gate();
  const other = otherTab().navigator.locks.request("round", () => {
    taken.open();
    return held.opened;
  });
  await taken.opened;
  const task = vi.fn(async () => "done");
  expect(await withLockIfFree("round", task)).toEqual({ locked: false });
  expect(task).not.toHaveBeenCalled();
  expect(await withLockIfFree("another", task)).toEqual({ locked: true, result: "done" });
  held.open();
  await other;
  expect(await withLockIfFree("round", task)).toEqual({ locked: true, result: "done" });
});

test.each([
  ["with the browser's locks", () => {}],
  ["in a browser without locks", () => replaceProperty(navigator, "locks", () => undefined)],
  [
    "in a browser that forbids them",
    () =>
      replaceProperty(navigator, "locks", () => ({
        request: () => Promise.reject(new DOMException("denied", "SecurityError")),
      })),
  ],
])("%s one page runs a task once at a time and frees the lock after a failure", async (_, prepare) => {
  prepare();
  const first = gate();
  const running = withLockIfFree("round", () => first.opened);
  expect(await withLockIfFree("round", async () => "second")).toEqual({ locked: false });
  first.open();
  await running;
  const failing = vi.fn().mockRejectedValue(new Error("lost connection"));
  await expect(withLockIfFree("round", failing)).rejects.toThrow("lost connection");
  expect(failing).toHaveBeenCalledOnce();
  expect(await withLockIfFree("round", async () => "third")).toEqual({ locked: true, result: "third" });
});
