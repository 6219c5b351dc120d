import { currentTime } from "@/platform/clock";
import { db } from "@/store/core/db";
import { DEFAULT_PUSH_LIMITS, type PushContext } from "@/sync/engine/send/push-context";
import { type SyncAnswer, SyncNetworkError, type SyncTransport } from "@/sync/engine/send/transport";
import type { SyncBatch, SyncPushResponse } from "@/sync/engine/wire";
import type { Account } from "../../server/sync/rules/account";
import { takeChanges } from "../../server/sync/rules/take-changes";

type PushAnswer = SyncAnswer<SyncPushResponse>;
type Accident = (judge: () => PushAnswer, batch: SyncBatch) => PushAnswer | Promise<PushAnswer>;

const HEADERS = { retryAfter: null, replayed: false };

/** Judges what is sent by the rules of the real server. */
export class FakeSyncServer {
  readonly account: Account = { seq: 0, rows: new Map() };
  /** All that has been sent, in order. */
  readonly batches: SyncBatch[] = [];
  readonly #answers = new Map<string, PushAnswer>();
  readonly #accidents: Accident[] = [];

  /** What happens to the next batch; called again, to the one after it. */
  next(accident: Accident): void {
    this.#accidents.push(accident);
  }

  /** The next batch is stored, but nobody hears of it. */
  loseNextAnswer(): void {
    this.next((judge) => {
      judge();
      throw new SyncNetworkError("TypeError");
    });
  }

  refuseNext(status: number, code = "refused"): void {
    this.next(() => ({ status, headers: HEADERS, json: { error: { code } } }));
  }

  /** Another device of the teacher has sent this. */
  takeFromElsewhere(...changes: SyncBatch["changes"]): void {
    takeChanges(this.account, changes, { now: currentTime().getTime(), clockSkewMs: 0 });
  }

  /** For one call of the push or of the initial upload. */
  context(fields: Partial<PushContext> = {}): PushContext {
    const now = () => currentTime().getTime();
    return { db, transport: this.transport, now, limits: { ...DEFAULT_PUSH_LIMITS }, epoch: 0, ...fields };
  }

  get transport(): SyncTransport {
    const unexpected = () => Promise.reject(new Error("This server only takes records"));
    return {
      push: async (body) => {
        const batch: SyncBatch = JSON.parse(body);
        this.batches.push(batch);
        const accident = this.#accidents.shift() ?? ((judge) => judge());
        return accident(() => this.#judge(batch), batch);
      },
      initialDone: async () => ({ status: 200, headers: HEADERS, json: { lastSeq: this.account.seq } }),
      pull: unexpected,
      status: unexpected,
      notice: unexpected,
      withdraw: unexpected,
      rejoin: unexpected,
    };
  }

  #judge({ batchId, deviceTime, changes }: SyncBatch): PushAnswer {
    const known = this.#answers.get(batchId);
    if (known) return { ...known, headers: { ...HEADERS, replayed: true } };
    const now = currentTime().getTime();
    const clockSkewMs = now - Date.parse(deviceTime);
    const results = takeChanges(this.account, changes, { now, clockSkewMs });
    const serverTime = new Date(now).toISOString();
    const json = { processed: results.length, results, serverTime, clockSkewMs, gen: "g1", limits: {} };
    const answer = structuredClone({ status: 200, headers: HEADERS, json });
    this.#answers.set(batchId, answer);
    return answer;
  }
}
