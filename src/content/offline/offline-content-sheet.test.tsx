import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { page } from "vitest/browser";
import { assetCacheService } from "@/content/media/cache/asset-cache-service";
import { freshDatabase } from "@/testing/database";
import { installMediaHost } from "@/testing/fake-media-host";
import { installPhone } from "@/testing/fake-phone";
import { render } from "@/testing/render";
import { mediaCacheKeys } from "@/worker/cache-names";
import { OfflineContentSection } from "./offline-content-section";

freshDatabase();
beforeEach(async () => {
  for (const name of mediaCacheKeys()) await caches.delete(name);
});

const press = (name: string) => page.getByRole("button", { name }).click();
const shown = (text: string | RegExp) => expect.element(page.getByText(text)).toBeVisible();

async function openSheet() {
  await press("دانلود محتوای آفلاین این پایه");
}

/** Answers only once it is let go. */
function holdBack(host: ReturnType<typeof installMediaHost>, path: string) {
  let letGo = () => {};
  const gate = new Promise<void>((resolve) => {
    letGo = resolve;
  });
  host.answer(path, async () => {
    await gate;
    return new Response("late");
  });
  return () => letGo();
}

test("a grade's files are stored with one tap; what fails is told and fetched on the second try", async () => {
  const host = installMediaHost();
  host.publish("a.webp");
  host.publish("b.pdf", { type: "pdf" });
  host.publish("c.html", { type: "interactive" });
  host.publish("film.mp4", { type: "video", sizeBytes: 300 * 1024 ** 2 });
  host.publish("other.webp", { grades: [4] });
  host.answer("/assets/b.pdf", () => new Response("", { status: 500 }));
  await assetCacheService.prefetch("a.webp");

  render(<OfflineContentSection grade={3} />);
  await openSheet();
  await shown(/^۲ فایل از مجموع ۴ فایل این پایه هنوز دانلود نشده/);
  await shown("interactive");
  await shown(/بهتر است با اینترنت Wi-Fi/);
  await press("شروع دانلود");
  await shown("خطا در دانلود");

  host.answer("/assets/b.pdf", () => new Response("worksheet"));
  await press("تلاش دوباره");
  await shown(/^۱ فایل از مجموع ۴/);
  await press("شروع دانلود");
  await shown(/^۱ فایل با موفقیت روی دستگاه ذخیره شد/);
  await page.getByText("بستن", { exact: true }).click();
  await openSheet();
  await shown("همه‌ی ۳ فایل این پایه از قبل روی دستگاه شما ذخیره است.");
  expect(host.calls).toEqual(["/assets/a.webp", "/assets/b.pdf", "/assets/c.html", "/assets/b.pdf"]);
});

test("a cancelled download ends with the file in progress, also when another has begun", async () => {
  const host = installMediaHost();
  for (const id of ["a.webp", "b.webp", "c.webp"]) host.publish(id);
  const letGo = holdBack(host, "/assets/a.webp");
  const isOver = vi.fn();
  const first = assetCacheService.downloadGrade(3).then(isOver);
  await expect.poll(() => host.calls).toEqual(["/assets/a.webp"]);

  render(<OfflineContentSection grade={3} />);
  await openSheet();
  await press("شروع دانلود");
  await shown("۰ از ۳ فایل دانلود شد");
  await press("لغو دانلود");
  await shown("دانلود لغو شد — ۰ فایل قبل از لغو ذخیره شده بودند.");
  const second = assetCacheService.downloadGrade(3);
  letGo();
  await first;
  await shown("دانلود لغو شد — ۱ فایل قبل از لغو ذخیره شده بودند.");
  await second;
  expect(host.calls).toEqual(["/assets/a.webp", "/assets/b.webp", "/assets/c.webp"]);
});

test("on a phone a film that fails ends the download with its own message", async () => {
  installPhone();
  const host = installMediaHost();
  host.publish("film.mp4", { type: "video" });
  host.publish("a.webp");
  host.answer("/assets/film.mp4", () => new Response("", { status: 403 }));
  render(<OfflineContentSection grade={3} />);
  await openSheet();
  await press("شروع دانلود");
  await shown("دانلود ویدیو ناموفق (status 403)");
  expect(host.calls).toEqual(["/assets/film.mp4 bytes=0-7"]);
});

test.each([
  ["with too little room refuses before it fetches anything", { quota: 20, usage: 15 }, /کافی نیست/],
  ["that names no quota isn't full", { usage: 15 }, /^۱ فایل با موفقیت/],
])("a browser %s", async (_, estimate, message) => {
  const spy = vi.spyOn(navigator.storage, "estimate").mockResolvedValue(estimate);
  onTestFinished(() => spy.mockRestore());
  const host = installMediaHost();
  host.publish("a.webp");
  render(<OfflineContentSection grade={3} />);
  await openSheet();
  await press("شروع دانلود");
  await shown(message);
});
