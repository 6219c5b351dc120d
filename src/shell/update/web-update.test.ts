import { afterEach, expect, test, vi } from "vitest";
import { isNextPageLoadedAfresh } from "@/shell/next-page-load";
import { fixClock } from "@/testing/clock";
import { setPageVisible } from "@/testing/fake-browser";
import { installPhone } from "@/testing/fake-phone";
import { FakeWorker, installWorkers } from "@/testing/fake-workers";
import { until } from "@/testing/until";
import { registerServiceWorker } from "./register-service-worker";
import { refreshToLatestVersion } from "./web-update";
import { WebUpdateSignal } from "./web-update-signal";

afterEach(() => vi.restoreAllMocks());

test("a page that gets its first worker stays as it is; the next worker makes its next page load afresh", () => {
  const { container, registration } = installWorkers({ isControlled: false });
  registerServiceWorker();
  container.controller = registration.active;
  container.dispatchEvent(new Event("controllerchange"));
  expect(isNextPageLoadedAfresh()).toBe(false);
  container.dispatchEvent(new Event("controllerchange"));
  expect(isNextPageLoadedAfresh()).toBe(true);
});

test("the shell is filled after the start, and a page that comes into view looks for updates every five minutes", async () => {
  const { registration } = installWorkers({ waiting: new FakeWorker() });
  registerServiceWorker();
  for (const worker of [registration.active, registration.waiting])
    await until(() => expect(worker?.postMessage).toHaveBeenCalledWith({ type: "PRECACHE" }));

  const checksAt = (time: string) => {
    fixClock(`2026-11-09T${time}+03:30`);
    setPageVisible(true);
    return registration.update.mock.calls.length;
  };
  expect(["08:00:00", "08:04:59", "08:05:00", "07:00:00"].map(checksAt)).toEqual([1, 1, 2, 3]);
});

test("only a build that was installed beside another one is an update", async () => {
  for (const isControlled of [false, true]) {
    const { registration } = installWorkers({ isControlled });
    const signal = new WebUpdateSignal();
    signal.follow(await navigator.serviceWorker.register("/sw.js"));
    const worker = new FakeWorker("installing");
    registration.installing = worker;
    registration.dispatchEvent(new Event("updatefound"));
    expect(signal.isReady()).toBe(false);
    worker.become("installed");
    expect(signal.isReady()).toBe(isControlled);
    worker.become("redundant");
    expect(signal.isReady()).toBe(false);
  }
});

test("a refresh says what came of it", async () => {
  const outcomes: string[] = [];
  const refresh = async () => outcomes.push(await refreshToLatestVersion());
  installWorkers({ isControlled: false });
  await refresh();

  const { registration } = installWorkers();
  const serve = vi.spyOn(window, "fetch").mockResolvedValue(new Response(document.documentElement.outerHTML));
  await refresh();
  serve.mockResolvedValue(new Response("<script src=another.js>"));
  await refresh();
  registration.update.mockRejectedValue(new TypeError("Failed to fetch"));
  await refresh();
  installPhone();
  await refresh();
  expect(outcomes).toEqual(["reload", "none", "reload", "failed", "reload"]);
});
