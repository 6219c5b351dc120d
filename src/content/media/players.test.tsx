import { beforeEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { freshDatabase } from "@/testing/database";
import { catchDownloads, textOf } from "@/testing/downloads";
import { setOnline } from "@/testing/fake-browser";
import { installMediaHost, sendFile } from "@/testing/fake-media-host";
import { installPhone } from "@/testing/fake-phone";
import { render } from "@/testing/render";
import { until } from "@/testing/until";
import { mediaCacheKeys } from "@/worker/cache-names";
import { exportInteractiveExam } from "./export-interactive-exam";
import { formatMediaTime } from "./format-media-time";
import { MediaGallery } from "./media-gallery";
import { MediaUnavailable } from "./media-unavailable";
import { MediaViewer, type ViewerItem } from "./media-viewer";

freshDatabase();
beforeEach(async () => {
  for (const name of mediaCacheKeys()) await caches.delete(name);
});

const text = (words: string | RegExp) => page.getByText(words);
const button = (name: string) => page.getByRole("button", { name, exact: true });
const only = (assetId: string) => [{ assetId, caption: "چرخه‌ی آب" }];
const sample = async (name: string) =>
  (await fetch(new URL(`../../../server/media/sample/${name}`, import.meta.url))).blob();

function find<Name extends keyof HTMLElementTagNameMap>(name: Name): Promise<HTMLElementTagNameMap[Name]> {
  return until(() => {
    const element = document.querySelector(name);
    if (!element) throw new Error(`There is no ${name}.`);
    return element;
  });
}

test.each([
  [75.9, "۱:۱۵"],
  [3600, "۶۰:۰۰"],
  [Number.NaN, "۰:۰۰"],
  [-1, "۰:۰۰"],
])("players show %s seconds as %s", (seconds, shown) => {
  expect(formatMediaTime(seconds)).toBe(shown);
});

test.each([
  ["missing", true, /^این پیوست از سمت ما/, false],
  ["missing", false, /^این پیوست از سمت ما/, false],
  ["playback", true, /^پخش این صوت ممکن نشد/, false],
  ["playback", false, /^این رسانه آفلاین در دسترس نیست/, false],
  ["unavailable", true, /^این رسانه دریافت نشد/, true],
  ["unavailable", false, /^این رسانه آفلاین در دسترس نیست/, false],
] as const)("a notice tells of a %s file, online: %s", async (problem, isOnline, sentence, canRetry) => {
  setOnline(isOnline);
  const notice = { caption: "", problem, kind: "audio", onRetry() {} } as const;
  const { rerender } = render(<MediaUnavailable {...notice} />);
  await expect.element(text(sentence)).toBeVisible();
  expect(button("تلاش دوباره").query() !== null).toBe(canRetry);
  rerender(<MediaUnavailable {...notice} isRetrying />);
  expect(text("در حال تلاش دوباره…").query() !== null).toBe(problem === "unavailable");
});

test("a sound plays, and its bars fill and answer from the right", async () => {
  installMediaHost().publish("song", { type: "audio", content: await sample("zarb-chaharta.mp3") });
  render(<MediaGallery items={only("song")} />);
  const audio = await find("audio");
  await until(() => expect(audio.duration).toBeGreaterThan(1));
  const bars = () =>
    [...document.querySelectorAll("[data-slot=waveform] > span")].map(
      (bar) => "lit" in (bar as HTMLElement).dataset,
    );
  expect(bars().lastIndexOf(false)).toBe(30);
  const waveform = page.elementLocator(
    await until(() => document.querySelector("[data-slot=waveform]") as HTMLElement),
  );
  await waveform.click({ position: { x: 1, y: 10 } });
  await until(() => expect(audio.currentTime).toBeGreaterThan(audio.duration * 0.98));
  await expect.poll(() => bars().slice(2)).not.toContain(false);
  await waveform.click({ position: { x: waveform.element().clientWidth - 1, y: 10 } });
  await button("پخش").click();
  await expect.element(button("توقف")).toBeVisible();
  setOnline(false);
  setOnline(true);
  expect(document.querySelector("audio")).toBe(audio);
  expect(audio.paused).toBe(false);
});

test("a sound of another host goes on when the network drops while the class listens", async () => {
  const externalUrl = URL.createObjectURL(await sample("zarb-chaharta.mp3"));
  installMediaHost().publish("far", { type: "external_audio", storageKey: "", externalUrl });
  render(<MediaGallery items={only("far")} />);
  await button("پخش").click();
  await expect.element(button("توقف")).toBeVisible();
  const audio = await find("audio");
  setOnline(false);
  await expect.element(button("توقف")).toBeVisible();
  expect(document.querySelector("audio")).toBe(audio);
  expect(audio.paused).toBe(false);
});

test("a film starts with its sound at a tap, and only a wide swipe leads to its neighbour", async () => {
  const host = installMediaHost();
  const itemOf = async (id: string, type: "video" | "image", file: string): Promise<ViewerItem> => ({
    key: id,
    caption: id,
    status: "ready",
    isBroken: false,
    asset: host.publish(id, { type }),
    source: { uri: URL.createObjectURL(await sample(file)), isLocal: true },
  });
  const items = [
    await itemOf("فیلم", "video", "charkhe-ab-film.mp4"),
    await itemOf("تصویر", "image", "charkhe-ab.png"),
  ];
  render(<MediaViewer isOpen items={items} startKey="فیلم" onClose={() => {}} onBroken={() => {}} />);
  const film = await find("video");
  await until(() => expect(film.currentTime).toBeCloseTo(0.1));
  const swipe = (way: number) => {
    const press = { bubbles: true, pointerId: 1, clientY: 400 };
    film.dispatchEvent(new PointerEvent("pointerdown", { ...press, clientX: 100 }));
    film.dispatchEvent(new PointerEvent("pointerup", { ...press, clientX: 100 + way }));
  };
  swipe(50);
  await expect.element(button("توقف")).toBeVisible();
  expect(film.muted).toBe(false);
  swipe(0);
  await expect.element(button("توقف")).not.toBeInTheDocument();

  swipe(51);
  await expect.element(page.getByRole("img", { name: "تصویر" })).toBeInViewport({ ratio: 1 });
  await expect.poll(() => document.querySelector("video")).toBeNull();
  expect(film.paused).toBe(true);
  await userEvent.keyboard("{ArrowRight}");
  expect((await find("video")).muted).toBe(true);
});

test("an exam goes on when the network returns, starts over when it is told to, and is fetched once", async () => {
  const host = installMediaHost();
  host.publish("exam", { type: "interactive", content: "<p>پرسش</p>" });
  render(<MediaGallery items={only("exam")} />);
  await button("باز کردن آزمون").click();
  const first = await find("iframe");
  expect(first.getAttribute("sandbox")).toBe("allow-scripts allow-popups allow-forms");
  setOnline(false);
  setOnline(true);
  expect(await find("iframe")).toBe(first);
  await button("شروع دوباره").click();
  await until(async () => expect(await find("iframe")).not.toBe(first));
  await userEvent.keyboard("{Escape}");
  await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();
  await button("باز کردن آزمون").click();
  expect((await find("iframe")).srcdoc).toBe("<p>پرسش</p>");
  expect(host.calls).toEqual(["/assets/exam"]);
});

const exam = (content = "<p>پرسش</p>") => URL.createObjectURL(new Blob([content]));

test.each([
  ["فصل: جمع/تفریق * سخت", "فصل جمع تفریق سخت.html"],
  [' :*"? ', "آزمون تعاملی.html"],
  ["الف".repeat(40), `${"الف".repeat(27).slice(0, 80)}.html`],
])("the exam «%s» is saved as %s", async (title, name) => {
  const downloads = catchDownloads();
  expect(await exportInteractiveExam(exam(), title)).toBe("downloaded");
  expect(downloads[0]?.name).toBe(name);
  expect(await textOf(downloads[0])).toBe("<p>پرسش</p>");
  expect(await exportInteractiveExam(exam(" \n"), title)).toBe("error");
});

test("an exam that the teacher doesn't send after all leaves no file on the phone", async () => {
  const phone = installPhone();
  phone.plugins.Share.share.mockRejectedValueOnce(new Error("Share canceled"));
  expect(await exportInteractiveExam(exam(), "جمع")).toBe("cancelled");
  expect([...phone.files.keys()]).toEqual([]);
  expect(await exportInteractiveExam(exam(), "جمع")).toBe("shared");
  expect(phone.plugins.Share.share).toHaveBeenLastCalledWith(
    expect.objectContaining({ title: "جمع", dialogTitle: "ذخیره یا فرستادن آزمون" }),
  );
  expect([...phone.files.keys()]).toEqual(["cache/exports/جمع.html"]);
});

test("a stored PDF is saved under its caption while there is no network", async () => {
  const downloads = catchDownloads();
  installMediaHost().publish("sheet", { type: "pdf" });
  render(<MediaGallery items={only("sheet")} />);
  await expect.element(button("چرخه‌ی آب")).toBeVisible();
  setOnline(false);
  await button("چرخه‌ی آب").click();
  await expect.poll(() => downloads).toHaveLength(1);
  expect(downloads[0]?.name).toBe("چرخه‌ی آب.pdf");
  expect(await textOf(downloads[0])).toBe("sheet");
});

test("a film of another host is stored with a pause, goes on after a visit elsewhere, and is then shared", async () => {
  const phone = installPhone();
  const host = installMediaHost();
  host.publish("far", {
    type: "external_video",
    storageKey: "",
    externalUrl: "https://media/far.mp4",
    sizeBytes: 10,
  });
  let isStalled = true;
  const film = new Blob(["0123456789"]);
  host.answer("/far.mp4", (request) => {
    if (!isStalled) return sendFile(request, film);
    // Half the film, then silence.
    const body = new ReadableStream({
      start(controller) {
        controller.enqueue(new TextEncoder().encode("01234"));
        request.signal.addEventListener("abort", () => controller.error(request.signal.reason));
      },
    });
    return new Response(body, { headers: { "Content-Length": "10" } });
  });
  const { rerender } = render(<MediaGallery items={only("far")} />);
  await button("دانلود").click();
  await expect.element(text("۵۰")).toBeVisible();
  rerender(<p>جای دیگر</p>);
  isStalled = false;
  rerender(<MediaGallery items={only("far")} />);
  await expect.element(button("ادامه‌ی دانلود")).toHaveTextContent("۵۰");
  await button("ادامه‌ی دانلود").click();
  await button("اشتراک‌گذاری").click();
  await expect.poll(() => phone.plugins.Share.share.mock.calls).toHaveLength(1);
  const [stored] = [...phone.files.keys()];
  expect(phone.readText(stored ?? "")).toBe("0123456789");
});

test("a film's embed code can't reach the records, and needs the network", async () => {
  installMediaHost().publish("code", { type: "external_video", storageKey: "", externalUrl: "<b>کد</b>" });
  render(<MediaGallery items={only("code")} />);
  await expect.element(button("چرخه‌ی آب")).toBeVisible();
  expect(button("دانلود").query()).toBeNull();
  setOnline(false);
  await button("چرخه‌ی آب").click();
  await expect.element(text("این ویدیو نیاز به اینترنت دارد")).toBeVisible();
  setOnline(true);
  await button("چرخه‌ی آب").click();
  const frame = await find("iframe");
  await until(() => expect(frame.contentWindow).not.toBeNull());
  expect(frame.contentDocument).toBeNull();
  await button("بستن").click();
  await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();
});
