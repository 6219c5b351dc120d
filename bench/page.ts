import { timeBackups } from "./backups";
import { median } from "./median";
import { type BenchRow, prepareRows } from "./rows";
import { type SeededYears, seedYears } from "./seed";

const ROUNDS = 15;
let rows: BenchRow[] = [];

/** What the runner calls from outside the page. */
const bench = {
  seed: seedYears,
  async prepare(years: SeededYears) {
    rows = await prepareRows(years);
    return rows.length;
  },
  async measure(number: number) {
    const row = rows[number];
    if (!row) throw new Error(`There is no row ${number}.`);
    const { name, limit, prepare, run, floor } = row;
    return { name, limit, time: await timeOf(run, prepare), floor: floor && (await timeOf(floor)) };
  },
  backups: timeBackups,
};
Object.assign(window, { bench });

export type Bench = typeof bench;

async function timeOf(work: BenchRow["run"], prepare?: BenchRow["prepare"]): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    await prepare?.(round);
    const start = performance.now();
    await work(round);
    times.push(performance.now() - start);
  }
  return median(times);
}
