import { useState } from "react";
import { beforeEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { freshDatabase } from "@/testing/database";
import { installServer } from "@/testing/fake-server";
import { render } from "@/testing/render";
import { FeedbackSheet } from "./feedback-sheet";

freshDatabase();
let server: ReturnType<typeof installServer>;
beforeEach(() => {
  server = installServer();
});

function Host({ initialKind }: { initialKind?: "plan" }) {
  const [open, setOpen] = useState(false);
  return (
    <>
      <button type="button" onClick={() => setOpen(true)}>
        بازخورد
      </button>
      <FeedbackSheet open={open} onClose={() => setOpen(false)} {...(initialKind && { initialKind })} />
    </>
  );
}

const opener = () => page.getByRole("button", { name: "بازخورد", exact: true });
const text = () => page.getByRole("textbox");
const send = () => page.getByRole("button", { name: "ارسال بازخورد" });
const thanks = () => page.getByText("پیامت رسید — ممنون!");

test("a text that didn't get through stays until it has, then the sheet closes and starts afresh", async () => {
  server.disconnect();
  render(<Host />);
  await opener().click();
  await text().fill("     چهار");
  await expect.element(send()).toBeDisabled();
  await page.getByRole("radio", { name: "پرسش" }).click();
  await text().fill("  شماره‌ام 09121234567 است  ");
  // A thumb strays beside the sheet.
  await userEvent.click(document.querySelector(".scrim") as Element, { position: { x: 20, y: 20 } });
  await send().click();
  await expect.element(page.getByRole("alert")).toHaveTextContent("ارسال ناموفق بود");
  await expect.element(text()).toHaveValue("  شماره‌ام 09121234567 است  ");

  server.answer("POST /feedback", () => ({}));
  await send().click();
  await expect.element(thanks()).toBeVisible();
  await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();
  expect(server.bodiesOf("POST /feedback").at(-1)).toEqual({
    kind: "question",
    message: "شماره‌ام [عدد] است",
    context: location.pathname.slice(0, 120),
    platform: "web",
    appVersion: "1.7.10",
    deviceId: null,
    accountId: null,
  });
  await opener().click();
  await expect.element(text()).toHaveValue("");
  await expect.element(page.getByRole("radio", { name: "پرسش" })).toBeChecked();
});

test("what is left of the last message can't touch a new one", async () => {
  let accept = (_answer: object) => {};
  server.answer("POST /feedback", () => new Promise((resolve) => (accept = resolve)));
  render(<Host initialKind="plan" />);
  await opener().click();
  await expect.element(page.getByText("بازخورد طرح درس")).toBeVisible();
  await text().fill("متن نخست");
  await send().click();
  await expect.element(page.getByRole("button", { name: "در حال ارسال…" })).toBeVisible();
  await page.getByRole("button", { name: "بستن" }).click();
  await opener().click();
  await text().fill("متن تازه");
  accept({});

  server.answer("POST /feedback", () => ({}));
  await expect.element(thanks()).not.toBeInTheDocument();
  await send().click();
  await expect.element(thanks()).toBeVisible();
  expect(server.bodiesOf("POST /feedback").map(({ message }) => message)).toEqual(["متن نخست", "متن تازه"]);
});
