import { beforeEach, expect, onTestFinished, test } from "vitest";
import { installPhone } from "@/testing/fake-phone";
import { until } from "@/testing/until";
import { syncSystemBarColor } from "./system-bar";

let meta: HTMLMetaElement;

beforeEach(() => {
  meta = document.head.appendChild(document.createElement("meta"));
  meta.name = "theme-color";
  onTestFinished(() => {
    meta.remove();
    document.body.removeAttribute("style");
  });
});

async function paint(background: string) {
  document.body.style.background = background;
  await syncSystemBarColor();
}

test("the bar takes the page's colour, with icons that can be read on it", async () => {
  const { set } = installPhone().plugins.SystemBarColor;
  await paint("#fff");
  expect(meta.content).toBe("#ffffff");
  await paint("#0F172A");
  await paint("rgb(15 23 42 / 50%)");
  await paint("transparent");
  expect(meta.content).toBe("#0f172a");
  expect(set.mock.calls.map(([look]) => look)).toEqual([
    { color: "#ffffff", darkIcons: true },
    { color: "#0f172a", darkIcons: false },
  ]);
});

test("a call that failed is made again", async () => {
  const { set } = installPhone().plugins.SystemBarColor;
  set.mockRejectedValueOnce(new Error("busy"));
  await paint("#123456");
  await paint("#123456");
  await paint("#123456");
  await until(() => expect(set).toHaveBeenCalledTimes(2));
});
