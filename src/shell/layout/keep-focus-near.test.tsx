import { useState } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { Input } from "@/shell/controls/input";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { UpdateCard } from "@/shell/update/update-card";
import { render } from "@/testing/render";
import { keepFocusNear } from "./keep-focus-near";

/** A list whose rows go a moment after their sheet has closed, as they do once the database has answered. */
function Names() {
  const [names, setNames] = useState(["آوا", "باران", "پریسا"]);
  const [leaving, setLeaving] = useState<string>();
  const [isSaved, setSaved] = useState(false);
  function remove() {
    setLeaving(undefined);
    setTimeout(() => setNames((all) => all.filter((name) => name !== leaving)), 30);
  }
  return (
    <>
      <ul>
        {names.map((name) => (
          <li key={name}>
            <button type="button" onClick={() => setLeaving(name)}>
              {name}
            </button>
          </li>
        ))}
      </ul>
      <p>
        <button type="button" disabled={isSaved} onClick={() => setSaved(true)}>
          ذخیره
        </button>
      </p>
      <ResponsiveSheet open={leaving !== undefined} onClose={() => setLeaving(undefined)} title="حذف">
        <button type="button" onClick={remove}>
          بله
        </button>
      </ResponsiveSheet>
    </>
  );
}

const focused = () => `${document.activeElement?.tagName} ${document.activeElement?.textContent}`;

test("whoever works by keys goes on at the next row, or beside a button that can't be pressed any more", async () => {
  onTestFinished(keepFocusNear());
  render(<Names />);
  const remove = async (name: string) => {
    (page.getByRole("button", { name }).element() as HTMLElement).focus();
    await userEvent.keyboard("{Enter}");
    await expect.element(page.getByRole("dialog")).toBeVisible();
    await userEvent.keyboard("{Tab}{Tab}{Enter}");
  };
  await userEvent.keyboard("{Tab}");
  await remove("باران");
  await expect.poll(focused).toBe("LI پریسا");
  await remove("پریسا");
  await expect.poll(focused).toBe("LI آوا");
  await remove("آوا");
  await expect.poll(focused).toBe("P ذخیره");
  await userEvent.keyboard("{Tab}{Enter}");
  await expect.element(page.getByRole("button", { name: "ذخیره" })).toBeDisabled();
  await expect.poll(focused).toBe("P ذخیره");
});

/** A choice that makes way for what follows from it, and a question in the place of the button that asks it. */
function Steps({ onDelete }: { onDelete: () => void }) {
  const [subject, setSubject] = useState<string>();
  const [isAsked, setAsked] = useState(false);
  return (
    <ResponsiveSheet open onClose={() => {}} title="تکلیف">
      {subject ? (
        <form>
          <input aria-label={subject} />
          {isAsked ? (
            <button key="answer" type="button" onClick={onDelete}>
              بله
            </button>
          ) : (
            <button type="button" onClick={() => setAsked(true)}>
              حذف
            </button>
          )}
        </form>
      ) : (
        <ul>
          <li>
            <button type="button" onClick={() => setSubject("ریاضی")}>
              ریاضی
            </button>
          </li>
        </ul>
      )}
    </ResponsiveSheet>
  );
}

test("in a sheet she goes on with what takes the place of her choice, and a key held down answers no question", async () => {
  onTestFinished(keepFocusNear());
  const onDelete = vi.fn();
  render(<Steps onDelete={onDelete} />);
  await userEvent.keyboard("{Tab}{Tab}{Enter}");
  await expect.poll(focused).toBe("FORM حذف");
  await userEvent.keyboard("{Tab}");
  expect(document.activeElement).toBe(page.getByRole("textbox", { name: "ریاضی" }).element());
  await userEvent.keyboard("{Tab}{Enter}");
  await expect.poll(focused).toBe("FORM بله");
  await userEvent.keyboard("{Enter}");
  expect(onDelete).not.toHaveBeenCalled();
});

/** A sheet that makes way for another one. */
function Messages() {
  const [opened, setOpened] = useState<"list" | "letter">();
  const close = () => setOpened(undefined);
  return (
    <>
      <button type="button" onClick={() => setOpened("list")}>
        پیام‌ها
      </button>
      <ResponsiveSheet open={opened === "list"} onClose={close} title="فهرست">
        <button type="button" onClick={() => setOpened("letter")}>
          نوشتن
        </button>
      </ResponsiveSheet>
      <ResponsiveSheet open={opened === "letter"} onClose={close} title="نامه">
        <input aria-label="متن" />
      </ResponsiveSheet>
    </>
  );
}

test("after a sheet that came from another one she is back where the first was opened", async () => {
  onTestFinished(keepFocusNear());
  render(<Messages />);
  await userEvent.keyboard("{Tab}{Enter}");
  await expect.element(page.getByRole("dialog", { name: "فهرست" })).toBeVisible();
  await userEvent.keyboard("{Tab}{Tab}{Enter}");
  await expect.element(page.getByRole("dialog", { name: "فهرست" })).not.toBeInTheDocument();
  await userEvent.keyboard("{Escape}");
  await expect.poll(focused).toBe("BUTTON پیام‌ها");
});

/** A card that leaves the page usable: what it answers takes the pressed button's place. */
function News() {
  const [isRefused, setRefused] = useState(false);
  const [isShown, setShown] = useState(true);
  return (
    <>
      <button type="button">برنامه</button>
      {isShown && (
        <UpdateCard title="تازه" text="آماده است" onLater={() => setShown(false)}>
          {isRefused ? (
            <p>اول این را تمام کن</p>
          ) : (
            <button type="button" onClick={() => setRefused(true)}>
              تازه کن
            </button>
          )}
        </UpdateCard>
      )}
    </>
  );
}

test("she hears what a card beside the page answers, and is back on the page once it has gone", async () => {
  onTestFinished(keepFocusNear());
  render(<News />);
  await userEvent.keyboard("{Tab}{Tab}{Tab}{Enter}");
  await expect.poll(focused).toBe("P اول این را تمام کن");
  await userEvent.keyboard("{Shift>}{Tab}{/Shift}{Enter}");
  await expect.poll(focused).toBe("BUTTON برنامه");
});

test("a finger's focus isn't led anywhere", async () => {
  onTestFinished(keepFocusNear());
  render(<Names />);
  await page.getByRole("button", { name: "باران" }).click();
  await page.getByRole("button", { name: "بله" }).click();
  await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();
  await new Promise((done) => setTimeout(done, 300));
  expect(document.activeElement).toBe(document.body);
});

/** A text that is changed in its place until the Enter key. */
function Reason() {
  const [isChanging, setChanging] = useState(false);
  return (
    <ResponsiveSheet open onClose={() => {}} title="دلیل‌ها">
      <ul>
        <li>
          {isChanging ? (
            <Input
              autoFocus
              aria-label="دلیل"
              onKeyDown={({ key }) => key === "Enter" && setChanging(false)}
            />
          ) : (
            <button type="button" onClick={() => setChanging(true)}>
              کمک
            </button>
          )}
        </li>
      </ul>
    </ResponsiveSheet>
  );
}

test.each([
  { pointerType: "touch", goal: "BODY" },
  { pointerType: "mouse", goal: "LI" },
])(
  "once a field has gone with the Enter key, $pointerType goes on at $goal",
  async ({ pointerType, goal }) => {
    onTestFinished(keepFocusNear());
    render(<Reason />);
    const reason = page.getByRole("button", { name: "کمک" }).element() as HTMLElement;
    reason.dispatchEvent(new PointerEvent("pointerdown", { pointerType, bubbles: true }));
    reason.click();
    await expect.element(page.getByRole("textbox")).toHaveFocus();
    await userEvent.keyboard("الف{Enter}");
    await expect.element(page.getByRole("textbox")).not.toBeInTheDocument();
    await new Promise((done) => setTimeout(done, 300));
    expect(document.activeElement?.tagName).toBe(goal);
  },
);

test("a chip that gets the focus comes into sight whole, in a sheet too", async () => {
  onTestFinished(keepFocusNear());
  render(
    <ResponsiveSheet open onClose={() => {}} title="درس">
      <div className="chip-row" style={{ width: 300 }}>
        {["فارسی", "ریاضی", "علوم", "مطالعات اجتماعی", "هنر"].map((name) => (
          <button key={name} type="button" className="chip flex-none">
            {name}
          </button>
        ))}
      </div>
    </ResponsiveSheet>,
  );
  await userEvent.keyboard("{Tab}{Tab}{Tab}{Tab}{Tab}");
  const chip = page.getByRole("button", { name: "مطالعات اجتماعی" }).element();
  expect(document.activeElement).toBe(chip);
  expect(chip.getBoundingClientRect().left).toBeGreaterThanOrEqual(
    chip.parentElement?.getBoundingClientRect().left ?? Number.NaN,
  );
});
