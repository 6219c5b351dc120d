import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { Dice } from "./dice";
import { SimulatedDevice } from "./simulated-device";
import { Simulation } from "./simulation";

const devices = ["phone", "computer", "tablet"].map((name) => new SimulatedDevice(name));

/** From "first-last", for a longer search than every test run can afford. */
function chosenSeeds(): number[] {
  const [first, last] = String(import.meta.env.NEXT_PUBLIC_SYNC_SEEDS ?? "1-40")
    .split("-")
    .map(Number);
  return Array.from({ length: (last ?? 0) - (first ?? 0) + 1 }, (_, index) => (first ?? 0) + index);
}

beforeEach(() => {
  // The engine's log, and what the database says of dying pages.
  for (const level of ["info", "trace"] as const) vi.spyOn(console, level).mockReturnValue();
});
afterEach(() => vi.restoreAllMocks());

test.each(chosenSeeds())("all devices agree and nothing is lost: seed %i", async (seed) => {
  const dice = new Dice(-seed);
  vi.spyOn(crypto, "getRandomValues").mockImplementation((array) => {
    if (array instanceof Uint8Array) array.set(Array.from(array, () => dice.between(0, 255)));
    return array;
  });
  const simulation = new Simulation(seed, devices);
  const faults = await simulation.run();
  if (faults.length) console.log(simulation.story.join("\n"));
  expect(faults).toEqual([]);
});
