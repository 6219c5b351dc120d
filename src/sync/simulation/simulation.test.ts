import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { Dice } from "./dice";
import { SimulatedDevice } from "./simulated-device";
import { Simulation } from "./simulation";

const devices = ["phone", "computer", "tablet"].map((name) => new SimulatedDevice(name));

/** A few at random, and those that once found a fault. */
const SEEDS = [
  1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 37, 73, 100, 103, 106, 148, 191, 214, 222, 243, 260,
  313, 407, 427, 517, 617, 623, 948, 1173, 2111, 900102, 900477, 2408063, 6660300, 7001407, 7002725, 31000401,
  31000853, 41000122, 41001669, 71002104, 83002686, 438147463, 503396526, 896323944, 950300403,
];

/** `npm run simulate` asks for others, as "first-last". */
function chosenSeeds(): number[] {
  const asked: string | undefined = import.meta.env.NEXT_PUBLIC_SYNC_SEEDS;
  if (!asked) return SEEDS;
  const [first = 0, last = first] = asked.split("-").map(Number);
  return Array.from({ length: last - first + 1 }, (_, index) => first + index);
}
const seeds = chosenSeeds();

beforeEach(() => {
  // The engine's log, and what the database says of dying pages.
  for (const level of ["info", "trace"] as const) vi.spyOn(console, level).mockReturnValue();
});
afterEach(() => vi.restoreAllMocks());

test.each(seeds)("all devices agree and nothing is lost: seed %i", async (seed) => {
  const dice = new Dice(-seed);
  vi.spyOn(crypto, "getRandomValues").mockImplementation((array) => {
    if (array instanceof Uint8Array) array.set(Array.from(array, () => dice.between(0, 255)));
    return array;
  });
  const simulation = new Simulation(seed, devices);
  const faults = await simulation.run();
  if (seeds.length === 1) console.log(simulation.story.join("\n"));
  if (faults.length) expect.fail(faults.join("\n"));
});
