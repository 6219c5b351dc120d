import { replaceClock } from "@/platform/clock";
import type { LocalDatabase } from "@/store/core/db";
import { now } from "@/store/core/ids";
import {
  accountKeyOf,
  isInitialUploadDone,
  isPhoneBound,
  isWithdrawn,
  readSettingsRow,
} from "@/store/core/settings-row";
import { isReadOnlyMode } from "@/store/core/write-guards";
import { SYNC_TABLES } from "@/store/rules/sync-entities";
import { deviceExitService } from "../account/leaving/device-exit-service";
import { countUnsentChanges } from "../account/leaving/unsent-changes";
import { switchLocalDataToAccount } from "../engine/account-switch";
import { withSyncPaused } from "../engine/round-tracking";
import { SyncNetworkError, type SyncTransport } from "../engine/send/transport";
import { runSyncRound, type SyncRoundResult } from "../engine/sync-round";
import { rejoinSync, withdrawSync } from "../engine/withdrawal";
import { makeBackup, restoreBackup } from "./backup";
import {
  differencesBetween,
  type Picture,
  pictureOf,
  type Records,
  readRecords,
  textsOf,
  thingsOnServer,
} from "./compare";
import { Dice } from "./dice";
import { type Deed, History, TOO_CLOSE_MS } from "./history";
import type { SimulatedDevice } from "./simulated-device";
import { SimulatedServer } from "./simulated-server";
import { EDITED_TABLES, type Row, TeacherHand, TOPICS, thingOf } from "./teacher-hand";

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const STEPS = 100;
const MOST_QUIET_ROUNDS = 20;

/** One teacher, several devices, and a year's worth of accidents in a few days. */
export class Simulation {
  readonly #dice: Dice;
  readonly #devices: readonly SimulatedDevice[];
  readonly #hands: Map<SimulatedDevice, TeacherHand>;
  readonly #history = new History();
  readonly #server: SimulatedServer;
  /** What may happen besides lost answers and dead pages. */
  readonly #accidents: Readonly<Record<"clocks" | "restores" | "withdrawals" | "copies" | "exits", boolean>>;
  readonly #copies: ReturnType<SimulatedServer["copy"]>[] = [];
  readonly #backups: Records[] = [];
  /** The operator doesn't tell the devices that he has brought back a copy. */
  readonly #isForgetful: boolean;
  /**
   * The teacher deletes classrooms, and wants them all back in the end. What they held lies on her devices alone by then,
   * so no other accident takes it away there.
   */
  readonly #deletesClassrooms: boolean;
  /** When she last deleted one. */
  #deletionTime = 0;
  /** Devices that have seen what the server has lost. */
  #unaware: readonly SimulatedDevice[] = [];
  #time = Date.parse("2026-10-05T06:00:00Z");
  /** Whose clock the program reads. */
  #acting: SimulatedDevice | undefined;
  #isQuiet = false;
  /** Rounds that wait for each other's requests. */
  #depth = 0;

  constructor(seed: number, devices: readonly SimulatedDevice[]) {
    const dice = new Dice(seed);
    this.#dice = dice;
    this.#devices = devices;
    // Such choices aren't by the dice: the other stories go on as they were told.
    this.#deletesClassrooms = seed % 12 === 11;
    const mayForget = !this.#deletesClassrooms;
    const callsRoll = mayForget && seed % 11 === 8;
    const handOf = ({ db }: SimulatedDevice) => new TeacherHand(db, dice, this.#history, callsRoll);
    this.#hands = new Map(devices.map((device) => [device, handOf(device)]));
    this.#server = new SimulatedServer(() => this.#time, dice.between(1, 12));
    const [clocks, restores, withdrawals, copies] = [0.3, 0.3, 0.3, 0.3].map((share) => dice.chance(share));
    this.#isForgetful = mayForget && seed % 7 === 2;
    this.#accidents = {
      clocks: clocks === true,
      restores: mayForget && restores === true,
      withdrawals: mayForget && withdrawals === true,
      copies: (mayForget && copies === true) || this.#isForgetful,
      exits: seed % 3 === 0,
    };
  }

  /** Gives a sentence for everything that is wrong in the end. */
  async run(): Promise<string[]> {
    replaceClock(() => this.#time + (this.#acting?.skewMs ?? 0));
    try {
      for (const device of this.#devices) {
        device.skewMs = this.#accidents.clocks ? this.#dice.between(-5, 5) * HOUR : 0;
        await this.#as(device, () => device.setUp(TOPICS.slice(0, this.#dice.between(0, TOPICS.length))));
      }
      for (let step = 0; step < STEPS; step++) await this.#step();
      await this.#calmDown();
      for (const device of this.#deletesClassrooms ? this.#devices : []) {
        await this.#as(device, async () => this.#hands.get(device)?.bringBackClassrooms());
        await this.#calmDown();
      }
      return await this.#findFaults();
    } finally {
      replaceClock();
    }
  }

  async #as<Result>(device: SimulatedDevice, work: () => Promise<Result>): Promise<Result> {
    const before = this.#acting;
    this.#acting = device;
    try {
      return await work();
    } finally {
      this.#acting = before;
    }
  }

  /** What has happened, for whoever has to find out why a seed fails. */
  readonly story: string[] = [];

  #tell(device: SimulatedDevice, text: string): void {
    this.story.push(
      `${new Date(this.#time).toISOString()} ${"  ".repeat(this.#depth)}${device.db.name} ${text}`,
    );
  }

  async #step(): Promise<void> {
    this.#time += this.#dice.chance(0.2) ? this.#dice.between(1, 20) * HOUR : this.#dice.between(1, 300_000);
    const device = this.#dice.pick(this.#devices);
    const deed = this.#dice.roll();
    if (deed < 0.5) await this.#record(device);
    else if (deed < 0.85) await this.#synchronise(device);
    else if (deed < 0.9) await this.#as(device, () => device.signIn());
    else await this.#haveAccident(device);
    await this.#remindOperator();
  }

  async #record(device: SimulatedDevice): Promise<void> {
    if (isReadOnlyMode(device.db.name)) return;
    await device.unharmed(() => this.#as(device, () => this.#doSomething(this.#hands.get(device))));
    this.#tell(device, this.#history.latest);
  }

  async #doSomething(hand: TeacherHand | undefined): Promise<void> {
    if (!this.#deletesClassrooms || this.#dice.chance(0.9)) await hand?.doSomething();
    else if (this.#dice.chance(0.7)) {
      this.#deletionTime = this.#time;
      await hand?.deleteClassroom();
    } else await hand?.bringBackClassrooms();
  }

  async #synchronise(device: SimulatedDevice): Promise<SyncRoundResult | undefined> {
    if (!this.#isQuiet && this.#dice.chance(0.2)) device.dieAfter(this.#dice.between(1, 40));
    return this.#as(device, async () => {
      try {
        this.#depth++;
        this.#tell(device, device.isMortal ? "begins a round that it won't survive" : "begins a round");
        const result = await runSyncRound({ db: device.db, transport: this.#networkOf(device) });
        this.#tell(device, JSON.stringify(result));
        if (result.status === "stopped" && result.reason === "account_switch" && this.#depth === 1)
          await this.#mergeIntoAccount(device);
        return result;
      } catch (error) {
        if (!device.isDead) throw error;
        return undefined;
      } finally {
        this.#depth--;
        if (device.isDead) await device.loadPage();
        device.dieAfter(Number.POSITIVE_INFINITY);
        await this.#forgiveSetAside(device);
      }
    });
  }

  /** A class that was only set up makes room for the account's. */
  async #forgiveSetAside({ db }: SimulatedDevice): Promise<void> {
    const settings = await readSettingsRow(db);
    if (settings?.syncInitialProgress?.total !== 0) return;
    for (const row of await db.classrooms.toArray())
      if (row.deletedAt) this.#history.giveUp(`classrooms ${row.id}`);
  }

  /** Both the device and the account hold records, and the teacher wants them all. */
  async #mergeIntoAccount({ db }: SimulatedDevice): Promise<void> {
    const key = accountKeyOf(await readSettingsRow(db));
    if (key) await withSyncPaused(() => switchLocalDataToAccount(db, key, now(), "adopt"));
  }

  /** While a request is on its way the teacher goes on, other devices too, and it may never arrive. */
  #networkOf(device: SimulatedDevice): SyncTransport {
    const server = this.#server;
    const carry = async <Answer>(name: string, question: unknown, call: () => Promise<Answer>) => {
      await this.#meanwhile(device);
      if (this.#isLost()) throw new SyncNetworkError("request");
      const answer = await call();
      await this.#remindOperator();
      this.#tell(device, `${name} ${JSON.stringify({ question, answer })}`);
      await this.#meanwhile(device);
      if (this.#isLost()) throw new SyncNetworkError("answer");
      return answer;
    };
    return {
      push: (body) =>
        carry("push", JSON.parse(body), async () => {
          const answer = await server.push(body, await device.unharmed(() => cursorOf(device.db)));
          // It has proved what it could. If the server hasn't seen it, nobody will remember.
          if (!answer.headers.replayed) this.#unaware = this.#unaware.filter((other) => other !== device);
          return answer;
        }),
      pull: (cursor, limit, entities) => carry("pull", cursor, () => server.pull(cursor, limit, entities)),
      status: () => carry("status", null, () => server.status()),
      initialDone: () => carry("initial-done", null, () => server.initialDone()),
      notice: () => carry("notice", null, () => server.notice()),
      withdraw: () => carry("withdraw", null, () => server.withdraw()),
      rejoin: () => carry("rejoin", null, () => server.rejoin()),
    };
  }

  #isLost(): boolean {
    return !this.#isQuiet && this.#dice.chance(0.04);
  }

  async #meanwhile(device: SimulatedDevice): Promise<void> {
    this.#time += this.#dice.between(20, 2000);
    if (this.#isQuiet) return;
    if (this.#dice.chance(0.15)) await this.#record(device);
    if (this.#dice.chance(0.05)) await this.#record(this.#dice.pick(this.#devices));
    const other = this.#dice.pick(this.#devices);
    if (this.#depth === 1 && other !== device && this.#dice.chance(0.1)) await this.#synchronise(other);
  }

  async #haveAccident(device: SimulatedDevice): Promise<void> {
    const { clocks, restores, withdrawals, copies, exits } = this.#accidents;
    const accident = this.#dice.between(1, 8);
    this.#tell(device, `accident ${accident}`);
    if (clocks && accident === 1) device.skewMs = this.#dice.between(-30, 30) * HOUR;
    if (copies && accident === 2) this.#copies.push(this.#server.copy());
    if (copies && accident === 3 && this.#copies.length) {
      const copy = this.#dice.pick(this.#copies);
      if (exits) await this.#giveUpServersOwn();
      if (this.#isForgetful) await this.#setBackSilently(copy);
      else this.#server.setBack(copy);
    }
    if (restores && accident === 4) this.#backups.push(await makeBackup(device.db));
    if (restores && accident === 5 && this.#backups.length) await this.#restore(device);
    if (withdrawals && accident === 6) await this.#as(device, () => this.#withdraw(device));
    if (accident === 8) await this.#as(device, () => device.install(TOPICS));
    if (accident !== 7) return;
    if (isReadOnlyMode(device.db.name)) await this.#rejoin(device);
    else if (exits) await this.#as(device, () => this.#leave(device));
  }

  async #setBackSilently(copy: ReturnType<SimulatedServer["copy"]>): Promise<void> {
    const { seq } = copy.account;
    const knowsMore = async ({ db }: SimulatedDevice) => {
      const rows = await Promise.all(SYNC_TABLES.map((name) => db.table<Row>(name).toArray()));
      return rows.flat().some(({ _seq = 0 }) => _seq > seq) || (await cursorOf(db)) > seq;
    };
    const known = await Promise.all(this.#devices.map(knowsMore));
    this.#unaware = this.#devices.filter((_, index) => known[index]);
    this.#server.setBackSilently(copy);
    await this.#remindOperator();
  }

  /** Only a cursor beyond the log's end proves that the server lacks something. By the time one doesn't, he has remembered. */
  async #remindOperator(): Promise<void> {
    if (this.#server.isTold) return;
    const cursors = await Promise.all(
      this.#unaware.map((device) => device.unharmed(() => cursorOf(device.db))),
    );
    if (cursors.some((cursor) => cursor <= this.#server.seq)) this.#server.tellAll();
  }

  #rejoin(device: SimulatedDevice) {
    return this.#as(device, () => rejoinSync(device.db, this.#networkOf(device)));
  }

  async #withdraw(device: SimulatedDevice): Promise<void> {
    const settings = await readSettingsRow(device.db);
    if (!isPhoneBound(settings)) return;
    const { ok } = await withdrawSync(device.db, this.#networkOf(device));
    // One that has uploaded nothing yet can't fetch anything either, nor one that she has withdrawn from before.
    const couldFetch = isInitialUploadDone(settings) && !isWithdrawn(settings);
    if (ok && this.#accidents.exits && !couldFetch) await this.#giveUpServersOwn();
  }

  /** What a device that was left has sent, and no other has fetched, goes with the server's data. */
  async #giveUpServersOwn(): Promise<void> {
    const devices = await Promise.all(this.#devices.map(async ({ db }) => textsOf(await readRecords(db))));
    for (const [thing, text] of thingsOnServer(this.#server.rows, { withHidden: true }))
      if (!devices.some((texts) => texts.get(thing) === text)) this.#history.giveUp(thing);
  }

  /** The teacher signs out, told that everything comes back, and the device begins anew. */
  async #leave(device: SimulatedDevice): Promise<void> {
    const { db } = device;
    const transport = this.#networkOf(device);
    if (!isPhoneBound(await readSettingsRow(db))) return;
    let hasAnswered = false;
    const result = await deviceExitService.sendPending({
      database: db,
      async runRound() {
        const round = await runSyncRound({ db, transport });
        hasAnswered = round.status === "ok";
        return round;
      },
      busyMs: 0,
      onProgress() {},
      isCancelled: () => false,
    });
    const { waiting, refused } = await countUnsentChanges(db);
    await this.#forgiveSetAside(device);
    this.#tell(device, `leaves ${JSON.stringify({ result, waiting, refused })}`);
    // Without a network nobody can tell her what has become of the server's data since.
    if (result.ok && hasAnswered && waiting + refused === 0) await device.setUp(TOPICS);
  }

  async #restore(device: SimulatedDevice): Promise<void> {
    const backup = this.#dice.pick(this.#backups);
    const { withdrawals, copies } = this.#accidents;
    for (const table of EDITED_TABLES) {
      for (const row of await device.db.table<Row>(table).toArray()) {
        // What the server holds comes back from there, as long as it doesn't lose it too.
        if (row._dirty || row._seq === undefined || withdrawals || copies)
          this.#history.giveUp(thingOf(table, row));
      }
    }
    this.#history.restore(textsOf(backup).values());
    // A student who is present again has no text to be known by.
    for (const mark of backup.get("attendance") ?? [])
      if (mark.status === "present") this.#history.giveUp(thingOf("attendance", mark));
    await this.#as(device, () => restoreBackup(device.db, backup));
  }

  async #calmDown(): Promise<void> {
    this.#isQuiet = true;
    for (const device of this.#devices) {
      await this.#as(device, () => device.install(TOPICS));
      await this.#as(device, () => device.signIn());
    }
    for (let round = 0; round < MOST_QUIET_ROUNDS; round++) {
      let isCalm = true;
      for (const device of this.#devices) {
        if (isReadOnlyMode(device.db.name)) await this.#rejoin(device);
        const result = await this.#synchronise(device);
        if (result?.status !== "ok" || result.initialPending || result.push.sent || result.pull.applied)
          isCalm = false;
      }
      if (isCalm) return;
    }
  }

  /** Whether what the teacher has done last must stand in the end. */
  #mustHold(thing: string, { text, time }: Deed): boolean {
    const isDeletion = text === null;
    const { clocks, restores, withdrawals, copies, exits } = this.#accidents;
    if (clocks) return false;
    // What a classroom held comes back as it was known where she deleted it, and with it what she deleted afterwards. Its
    // own deletion stands against later edits, too.
    if (this.#deletesClassrooms)
      return !isDeletion && !thing.startsWith("classrooms") && time > this.#deletionTime + TOO_CLOSE_MS;
    // The server tells a topic's text from its place. Where it has forgotten both, the later edit brings its text along.
    if (thing.startsWith("lessonContent")) return !withdrawals && !copies;
    // Nobody tells a server of the deletion of what it has never seen, though a backup may have brought it to another
    // device. And one that returns to a server which has forgotten a deletion, or was left, keeps no word of it either.
    return !isDeletion || !(restores || (copies && (withdrawals || exits)));
  }

  async #findFaults(): Promise<string[]> {
    const faults: string[] = [];
    const server = thingsOnServer(this.#server.rows);
    let first: Picture | undefined;
    for (const { db } of this.#devices) {
      const records = await readRecords(db);
      for (const { id, _dirty, _syncErr } of [...records.values()].flat())
        if (_dirty || _syncErr) faults.push(`${id} still waits, ${_syncErr ?? "unsent"}`);
      const picture = pictureOf(records);
      if (first) {
        faults.push(...differencesBetween(first, picture));
        continue;
      }
      first = picture;
      const here = new Set([...picture.keys()].filter((name) => !name.startsWith("lessonContent")));
      for (const name of here) if (!server.has(name)) faults.push(`${name} isn't on the server`);
      for (const name of server.keys()) if (!here.has(name)) faults.push(`${name} is only on the server`);
      faults.push(...this.#history.findLosses(textsOf(records), (...deed) => this.#mustHold(...deed)));
    }
    return faults;
  }
}

async function cursorOf(database: LocalDatabase): Promise<number> {
  return (await readSettingsRow(database))?.syncCursor ?? 0;
}
