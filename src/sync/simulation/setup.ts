import "fake-indexeddb/auto";

/** What of a page the engine needs. The network and the screen are the simulation's own. */
const page = new EventTarget();
Object.assign(globalThis, {
  window: globalThis,
  document: page,
  location: new URL("http://localhost/"),
  addEventListener: page.addEventListener.bind(page),
});
