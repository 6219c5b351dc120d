import { vi } from "vitest";
import { registerServiceWorker } from "@/shell/update/register-service-worker";
import { replaceProperty } from "./fake-browser";

export class FakeWorker extends EventTarget {
  readonly postMessage = vi.fn();

  constructor(public state: ServiceWorkerState = "installed") {
    super();
  }

  become(state: ServiceWorkerState) {
    this.state = state;
    this.dispatchEvent(new Event("statechange"));
  }
}

/** What the browser tells a page of its workers, until the test has ended. */
export function installWorkers({
  isControlled = true,
  waiting,
}: {
  isControlled?: boolean;
  waiting?: FakeWorker;
} = {}) {
  const registration = Object.assign(new EventTarget(), {
    active: new FakeWorker(),
    waiting: waiting ?? null,
    installing: null as FakeWorker | null,
    update: vi.fn(async () => {}),
  });
  const container = Object.assign(new EventTarget(), {
    controller: isControlled ? registration.active : null,
    ready: Promise.resolve(registration),
    register: async () => registration,
    getRegistration: async () => registration,
  });
  replaceProperty(navigator, "serviceWorker", () => container);
  return { registration, container };
}

/** A newer build stands ready beside the one that the page shows. */
export function offerWebUpdate(): FakeWorker {
  const worker = new FakeWorker();
  installWorkers({ waiting: worker });
  registerServiceWorker();
  return worker;
}
