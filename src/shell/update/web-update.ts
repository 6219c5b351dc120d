import { fetchInTurn } from "@/platform/idle";
import { isPhoneShell } from "@/platform/native";
import { hasUnfinishedWork } from "@/shell/classroom/unfinished-work";
import { isServerNewer } from "./newer-build";
import { webUpdateSignal } from "./web-update-signal";

const TAKEOVER_MS = 10_000;
const INSTALL_MS = 20_000;
const LOOK_MS = 250;

const wait = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

/** True when the newer build has taken over; the page then loads itself again. */
export async function applyWaitingWorker(): Promise<boolean> {
  const worker = (await findRegistration())?.waiting ?? webUpdateSignal.waiting;
  if (!worker) return false;
  // Called while the present worker still answers a request, Chromium may put the takeover off for long.
  return fetchInTurn(() => letTakeOver(worker));
}

function letTakeOver(worker: ServiceWorker): Promise<boolean> {
  const takeover = new Promise<true>((resolve) => {
    const take = () => {
      resolve(true);
      // A late takeover may meet new input. The page then changes with the next one.
      if (!hasUnfinishedWork()) window.location.reload();
    };
    navigator.serviceWorker.addEventListener("controllerchange", take, { once: true });
  });
  worker.postMessage({ type: "SKIP_WAITING" });
  return Promise.race([takeover, wait(TAKEOVER_MS).then(() => false)]);
}

/** "reload": the page must be loaded again to get the newest build. "none": the server has nothing newer. */
export async function refreshToLatestVersion(): Promise<"applied" | "reload" | "failed" | "none"> {
  if (isPhoneShell() || !("serviceWorker" in navigator)) return "reload";
  const registration = await findRegistration();
  if (!registration || !navigator.serviceWorker.controller) return "reload";
  if (!registration.waiting) {
    try {
      await registration.update();
    } catch {
      return "failed";
    }
    const end = performance.now() + INSTALL_MS;
    while (!registration.waiting && registration.installing && performance.now() < end) await wait(LOOK_MS);
    // A newer build may have taken over before all of it was there; this page then still came from the one before.
    if (!registration.waiting) return (await isServerNewer()) ? "reload" : "none";
  }
  return (await applyWaitingWorker()) ? "applied" : "reload";
}

async function findRegistration(): Promise<ServiceWorkerRegistration | undefined> {
  return navigator.serviceWorker.getRegistration("/").catch(() => undefined);
}
