import { currentTime } from "@/platform/clock";
import { pageIsIdle } from "@/platform/idle";
import { isPhoneShell } from "@/platform/native";
import { onPageVisible } from "@/platform/visibility";
import { loadNextPageAfresh } from "@/shell/next-page-load";
import { webUpdateSignal } from "./web-update-signal";

const UPDATE_CHECK_MS = 300_000;

/** Runs in the background at every start in a browser. Where it fails, the application works as long as there is a network. */
export function registerServiceWorker(): void {
  if (isPhoneShell() || !("serviceWorker" in navigator)) return;
  followTakeovers();
  keepShell().catch(() => undefined);
}

/** Another tab has let a newer build take over: this one keeps what is typed into it, and changes with its next page. */
function followTakeovers(): void {
  const container = navigator.serviceWorker;
  let { controller } = container;
  container.addEventListener("controllerchange", () => {
    if (controller) loadNextPageAfresh();
    controller = container.controller;
  });
}

async function keepShell(): Promise<void> {
  const registration = await navigator.serviceWorker.register("/sw.js", { scope: "/" });
  webUpdateSignal.follow(registration);
  lookForUpdates(registration);
  await pageIsIdle(3000);
  await navigator.serviceWorker.ready;
  // The waiting one too: the download of its build may have been cut off.
  const { active, waiting } = registration;
  for (const worker of [active, waiting]) worker?.postMessage({ type: "PRECACHE" });
}

function lookForUpdates(registration: ServiceWorkerRegistration): void {
  let lastCheck = Number.NEGATIVE_INFINITY;
  onPageVisible(() => {
    const time = currentTime().getTime();
    // Either way: a wrong clock that is put right must not keep updates away.
    if (Math.abs(time - lastCheck) < UPDATE_CHECK_MS) return;
    lastCheck = time;
    registration.update().catch(() => undefined);
  });
}
