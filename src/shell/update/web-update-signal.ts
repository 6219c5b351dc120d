import { createListeners } from "@/platform/listeners";
/** The newer build that the browser has ready, and whether the teacher should hear of it. */
export class WebUpdateSignal {
  #waiting?: ServiceWorker;
  #putAside?: ServiceWorker;
  readonly #listeners = createListeners();

  readonly subscribe = this.#listeners.add;

  readonly isReady = (): boolean => this.#waiting !== undefined && this.#waiting !== this.#putAside;

  get waiting(): ServiceWorker | undefined {
    return this.#waiting;
  }

  /** Until the page is loaded again. */
  putAside(): void {
    this.#putAside = this.#waiting;
    this.#listeners.tell();
  }

  follow(registration: ServiceWorkerRegistration): void {
    const { waiting, installing } = registration;
    if (waiting) this.#track(waiting);
    if (installing) this.#track(installing);
    registration.addEventListener("updatefound", () => {
      if (registration.installing) this.#track(registration.installing);
    });
  }

  #track(worker: ServiceWorker): void {
    const look = () => {
      // A page without a worker has just got its first one: nothing is newer than what it shows.
      if (worker.state === "installed" && navigator.serviceWorker.controller) this.#waiting = worker;
      else if (worker === this.#waiting) this.#waiting = undefined;
      else return;
      this.#listeners.tell();
    };
    worker.addEventListener("statechange", look);
    look();
  }
}

export const webUpdateSignal = new WebUpdateSignal();
