import type { SyncBatch, SyncVerdict } from "@/store/core/wire";
import type { SyncAnswer, SyncTransport } from "@/sync/engine/send/transport";
import type { Account } from "../../../server/sync/rules/account";
import { seqAfterSetBack, skipLostNumbers } from "../../../server/sync/rules/set-back";
import { deletionsOf, isSheet, pulledChangeOf, type StoredRow } from "../../../server/sync/rules/stored-rows";
import { takeChanges } from "../../../server/sync/rules/take-changes";

/** What a copy of the server's database holds of one account. */
interface ServerState {
  account: Account;
  answers: Map<string, SyncVerdict[]>;
  gen: number;
  withdrawnAt: number | null;
}

/** One account on the real server's rules, in memory. */
export class SimulatedServer implements SyncTransport {
  #state: ServerState = {
    account: { seq: 0, rows: new Map() },
    answers: new Map(),
    gen: 1,
    withdrawnAt: null,
  };
  readonly #now: () => number;
  readonly #pageSize: number;
  #generations = 1;
  /** Whether the devices can know which data are here. */
  isTold = true;

  /** Small pages make many steps, between which something can go wrong. */
  constructor(now: () => number, pageSize: number) {
    this.#now = now;
    this.#pageSize = pageSize;
  }

  get rows(): StoredRow[] {
    return [...this.#state.account.rows.values()];
  }

  get isWithdrawn(): boolean {
    return this.#state.withdrawnAt !== null;
  }

  copy(): ServerState {
    return structuredClone(this.#state);
  }

  /** The operator has brought back a copy, and tells so to all accounts. */
  setBack(copy: ServerState): void {
    this.#state = structuredClone(copy);
    this.tellAll();
  }

  /** He forgets to tell, but a device whose cursor lies behind the copy's end can prove it. */
  setBackSilently(copy: ServerState): void {
    this.#state = structuredClone(copy);
    this.isTold = false;
  }

  get seq(): number {
    return this.#state.account.seq;
  }

  tellAll(): void {
    const { account } = this.#state;
    this.isTold = true;
    account.seq = seqAfterSetBack(account.seq, this.#now());
    this.#state.gen = ++this.#generations;
  }

  async status() {
    const live = this.rows.filter((row) => isSheet(row) || !row.deleted);
    const count = (entity: string) => live.filter((row) => row.entity === entity).length;
    return this.#answer(200, {
      hasServerData:
        !this.isWithdrawn && live.some(({ entity }) => !["teachers", "lessonContent"].includes(entity)),
      counts: { classrooms: count("classrooms"), students: count("students") },
      lastSeq: this.#lastSeq(),
      withdrawn: this.isWithdrawn,
      serverTime: this.#time(),
    });
  }

  async push(body: string, deviceCursor?: number) {
    if (this.isWithdrawn) return this.#refuse(403, "sync_withdrawn");
    const { batchId, deviceTime, changes }: SyncBatch = JSON.parse(body);
    const { account, answers } = this.#state;
    const clockSkewMs = this.#now() - Date.parse(deviceTime);
    const known = answers.get(batchId);
    if (!known && skipLostNumbers(account, changes, this.#now(), deviceCursor)) this.tellAll();
    const results = known ?? takeChanges(account, changes, { now: this.#now(), clockSkewMs });
    answers.set(batchId, structuredClone(results));
    const answer = this.#answer(200, {
      processed: results.length,
      results,
      serverTime: this.#time(),
      clockSkewMs,
      gen: String(this.#state.gen),
      limits: {},
    });
    return { ...answer, headers: { retryAfter: null, replayed: known !== undefined } };
  }

  async pull(cursor: number, limit: number, entities?: readonly string[]) {
    const { account, gen } = this.#state;
    if (this.isWithdrawn) return this.#refuse(403, "sync_withdrawn");
    if (cursor > account.seq) {
      this.tellAll();
      return this.#refuse(409, "cursor_ahead");
    }
    const waiting = this.rows
      .filter((row) => row.seq > cursor && (!entities || entities.includes(row.entity)))
      .sort((a, b) => a.seq - b.seq);
    const page = waiting.slice(0, Math.min(limit, this.#pageSize));
    return this.#answer(200, {
      changes: page.map(pulledChangeOf),
      nextCursor: page.at(-1)?.seq ?? cursor,
      hasMore: waiting.length > page.length,
      lastSeq: this.#lastSeq(),
      serverTime: this.#time(),
      gen: String(gen),
      ...(entities && { entities: [...entities].sort() }),
    });
  }

  async initialDone() {
    if (this.isWithdrawn) return this.#refuse(403, "sync_withdrawn");
    return this.#answer(200, { lastSeq: this.#lastSeq() });
  }

  async notice() {
    return this.isWithdrawn ? this.#refuse(403, "sync_withdrawn") : this.#answer(200, {});
  }

  async withdraw() {
    this.#state.withdrawnAt ??= this.#now();
    const at = this.#state.withdrawnAt;
    return this.#answer(200, {
      withdrawnAt: new Date(at).toISOString(),
      purgeAfter: new Date(at + 30 * 86_400_000).toISOString(),
    });
  }

  async rejoin() {
    if (!this.isWithdrawn) return this.#refuse(409, "sync_not_withdrawn");
    const { account } = this.#state;
    const kept = [...account.rows].map(([key, row]) => [key, deletionsOf(row)] as const);
    this.#state = {
      account: {
        ...account,
        rows: new Map(kept.filter((entry) => entry[1] !== undefined) as [string, StoredRow][]),
      },
      answers: new Map(),
      gen: ++this.#generations,
      withdrawnAt: null,
    };
    return this.#answer(200, {});
  }

  #lastSeq(): number {
    return Math.max(0, ...this.rows.map(({ seq }) => seq));
  }

  #time(): string {
    return new Date(this.#now()).toISOString();
  }

  /** A copy, as if it had gone through the network. */
  #answer<Body extends object>(status: number, json: Body): SyncAnswer<Body> {
    return { status, headers: { retryAfter: null, replayed: false }, json: JSON.parse(JSON.stringify(json)) };
  }

  #refuse(status: number, code: string): SyncAnswer<object> {
    return { status, headers: { retryAfter: null, replayed: false }, json: { error: { code } } };
  }
}
