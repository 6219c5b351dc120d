import { beforeEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { MediaRef } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { fixClock } from "@/testing/clock";
import { freshDatabase } from "@/testing/database";
import { replaceProperty, setOnline } from "@/testing/fake-browser";
import { installMediaHost } from "@/testing/fake-media-host";
import { installPhone } from "@/testing/fake-phone";
import { drawPicture } from "@/testing/pictures";
import { render } from "@/testing/render";
import { mediaCacheKeys } from "@/worker/cache-names";
import { MediaGallery } from "./media-gallery";

freshDatabase();
let hour = 0;
beforeEach(async () => {
  // A look into the catalogue counts for a minute, and no test shall live on that of another.
  fixClock(`2026-11-09T${String(++hour).padStart(2, "0")}:00:00+03:30`);
  for (const name of mediaCacheKeys()) await caches.delete(name);
});

const refs = (...ids: string[]): MediaRef[] => ids.map((id) => ({ assetId: id, caption: `پیوست ${id}` }));
const text = (words: string | RegExp) => page.getByText(words);
const button = (name: string) => page.getByRole("button", { name, exact: true });
const viewer = page.getByRole("dialog");

async function publishPictures(...ids: string[]) {
  const host = installMediaHost();
  for (const id of ids) host.publish(id, { content: await drawPicture("teal") });
  return host;
}

test("the class swipes through the pictures in the order of the tiles, over the sheet's own keys", async () => {
  await publishPictures("a", "b", "c");
  render(<MediaGallery items={refs("a", " ", "b", "c")} />);
  await button("پیوست b").click();
  await expect.element(viewer.getByRole("img", { name: "پیوست b" })).toBeInViewport();
  await userEvent.keyboard("{ArrowLeft}");
  await expect.element(viewer.getByRole("paragraph").filter({ hasText: "پیوست c" })).toBeVisible();
  await expect.element(viewer.getByRole("img", { name: "پیوست c" })).toBeInViewport({ ratio: 1 });
  await userEvent.keyboard("{ArrowLeft}{ArrowRight}");
  await expect.element(viewer.getByRole("img", { name: "پیوست b" })).toBeInViewport({ ratio: 1 });
  await viewer.getByRole("button", { name: "ذخیره در گالری" }).click();
  await expect.element(viewer.getByRole("status")).toHaveTextContent("فقط داخل اپ نصب‌شده");
  await userEvent.keyboard("{Escape}");
  await expect.element(viewer).not.toBeInTheDocument();
});

test("a picture that can't be shown says so, and is fetched anew when the network returns", async () => {
  const host = installMediaHost();
  host.publish("a", { content: "no picture" });
  host.publish("b", { content: await drawPicture("teal") });
  render(<MediaGallery items={refs("a", "b")} />);
  await expect.element(text(/^پخش این تصویر ممکن نشد/)).toBeVisible();
  await expect
    .poll(async () => (await repositories.assetCacheEntry.getAll()).map((row) => row.status).sort())
    .toEqual(["complete", "error"]);
  const shown = button("پیوست b").getByRole("img").element();

  setOnline(false);
  await expect.element(text(/^این رسانه آفلاین در دسترس نیست/)).toBeVisible();
  const whole = await drawPicture("red");
  host.answer("/assets/a", () => new Response(whole));
  setOnline(true);
  await expect.element(button("پیوست a")).toBeVisible();
  expect(button("پیوست b").getByRole("img").element()).toBe(shown);
});

test("what was published after the catalogue was read is found; only what isn't in the new one is missing", async () => {
  const host = await publishPictures("a");
  await repositories.assetRegistry.load();
  host.publish("new", { content: await drawPicture("teal") });
  render(<MediaGallery items={refs("a", "new", "lost")} />);
  await expect.element(button("پیوست new")).toBeVisible();
  await expect.element(text(/^این پیوست از سمت ما هنوز بارگذاری نشده/)).toBeVisible();
  expect(button("تلاش دوباره").query()).toBeNull();
});

test("without a catalogue nothing counts as missing, and a retry brings the picture", async () => {
  const host = await publishPictures("a");
  host.isDown = true;
  render(<MediaGallery items={refs("a")} />);
  await expect.element(text(/^این رسانه دریافت نشد/)).toBeVisible();
  host.isDown = false;
  await button("تلاش دوباره").click();
  await expect.element(button("پیوست a")).toBeVisible();
});

test("an attachment that can't be fetched keeps its name", async () => {
  const host = installMediaHost();
  host.publish("a", { description: "نقشه‌ی ایران" });
  await repositories.assetRegistry.load();
  host.isDown = true;
  setOnline(false);
  render(<MediaGallery items={[{ assetId: "a", caption: "" }]} />);
  await expect.element(text(/^این رسانه آفلاین در دسترس نیست/)).toBeVisible();
  await expect.element(text("نقشه‌ی ایران")).toBeVisible();
});

test("the phone puts a picture into the application's album and hands a named copy on", async () => {
  const phone = installPhone();
  await publishPictures("a");
  // What the web view would read from the phone's files.
  const stored = URL.createObjectURL(await drawPicture("teal"));
  replaceProperty(window.Capacitor ?? {}, "convertFileSrc", () => () => stored);
  render(<MediaGallery items={refs("a")} />);
  await button("پیوست a").click();
  await viewer.getByRole("button", { name: "ذخیره در گالری" }).click();
  await expect.element(viewer.getByRole("status")).toHaveTextContent("در گالری «دورویک معلم» ذخیره شد");
  await viewer.getByRole("button", { name: "ذخیره در گالری" }).click();
  await expect.poll(() => phone.plugins.Media.savePhoto.mock.calls).toHaveLength(2);
  expect(phone.plugins.Media.createAlbum).toHaveBeenCalledOnce();

  phone.plugins.Share.share.mockRejectedValueOnce(new Error("Share canceled"));
  await viewer.getByRole("button", { name: "اشتراک‌گذاری" }).click();
  await expect.poll(() => phone.plugins.Share.share.mock.calls).toHaveLength(1);
  expect(phone.plugins.Share.share.mock.calls[0]?.[0]).toMatchObject({
    title: "پیوست a",
    files: [expect.stringContaining("پیوست a")],
  });
  await expect.element(viewer.getByRole("status")).toBeEmptyDOMElement();
});

test("a long caption pushes no attachment out of its place", async () => {
  const host = await publishPictures("image");
  const types = ["audio", "pdf", "interactive", "external_audio", "external_video"] as const;
  for (const type of types) host.publish(type, { type, externalUrl: `https://media/${type}` });
  const caption = "چهل ضرب، چهارمی‌ها با کف و زنگ و پا، ".repeat(4);
  const items = ["image", ...types, "lost"].map((assetId) => ({ assetId, caption }));
  render(<MediaGallery items={items} />);
  await expect.element(text(/^این پیوست از سمت ما/)).toBeVisible();
  await expect.element(button("باز کردن آزمون")).toBeVisible();
  for (const tile of page.getByRole("listitem").elements()) {
    expect(tile.scrollWidth, tile.textContent ?? "").toBeLessThanOrEqual(tile.clientWidth);
  }
  expect(document.documentElement.scrollWidth).toBeLessThanOrEqual(innerWidth);
});
