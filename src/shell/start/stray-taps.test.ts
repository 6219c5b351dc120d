import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { ignoreHeldKey, ignoreStrayTaps } from "./stray-taps";

ignoreStrayTaps();
let now = 0;

/** The first tap meets a button at 100, 100. */
test.each([
  ["on what has just appeared there", "touch", "another", 108, 150, 1],
  ["on the same button", "touch", "same", 108, 150, 2],
  ["on the button beside it", "touch", "another", 150, 150, 2],
  ["after a look at what has appeared", "touch", "another", 108, 600, 2],
  ["of a mouse", "mouse", "another", 108, 150, 2],
])("a second tap %s", (_, pointerType, button, x, after, heard) => {
  let taps = 0;
  const [first, another] = [document.createElement("button"), document.createElement("button")];
  document.body.append(first, another);
  for (const each of [first, another]) each.addEventListener("click", () => taps++);

  now += 10_000;
  tap(first, pointerType, 100, now);
  tap(button === "same" ? first : another, pointerType, x, now + after);
  expect(taps).toBe(heard);
});

test("an Enter key that is held down asks, and answers nothing", async () => {
  ignoreHeldKey();
  const pressed: string[] = [];
  const [question, answer] = ["question", "answer"].map((name) => {
    const button = add("button");
    button.addEventListener("click", () => pressed.push(name));
    return button;
  });
  question?.addEventListener("click", () => answer?.focus());
  question?.focus();
  await userEvent.keyboard("{Enter>10/}");
  expect(pressed).toEqual(["question"]);
  await userEvent.keyboard("{Enter}");
  expect(pressed).toEqual(["question", "answer"]);
});

test("held down it is heard once by a field, and breaks lines only in the text in which it went down", async () => {
  ignoreHeldKey();
  const [edit, text, field] = [add("button"), add("textarea"), add("input")];
  edit.addEventListener("click", () => text.focus());
  edit.focus();
  await userEvent.keyboard("{Enter>5/}");
  expect(text.value).toBe("");
  await userEvent.keyboard("{Enter>5/}");
  expect(text.value).toBe("\n".repeat(5));

  let heard = 0;
  field.addEventListener("keydown", () => heard++);
  field.focus();
  await userEvent.keyboard("{Enter>5/}");
  expect(heard).toBe(1);
});

function add<Name extends "button" | "input" | "textarea">(name: Name): HTMLElementTagNameMap[Name] {
  return document.body.appendChild(document.createElement(name));
}

function tap(target: Element, pointerType: string, x: number, time: number) {
  const place = { bubbles: true, cancelable: true, clientX: x, clientY: 100 };
  for (const event of [
    new PointerEvent("pointerdown", { ...place, pointerType }),
    new MouseEvent("click", { ...place, detail: 1 }),
  ]) {
    Object.defineProperty(event, "timeStamp", { value: time });
    target.dispatchEvent(event);
  }
}
