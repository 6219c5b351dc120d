import { currentTime } from "@/platform/clock";
import { db } from "@/store/core/db";
import type { SyncBatch, SyncChange, SyncPushResponse } from "@/store/core/wire";
import { createBatchId } from "../engine/send/batch-id";
import { DEFAULT_PUSH_LIMITS, type PushContext } from "../engine/send/push-context";
import { type SyncAnswer, SyncNetworkError } from "../engine/send/transport";
import { SimulatedServer } from "./simulated-server";

type PushAnswer = SyncAnswer<SyncPushResponse>;
type Accident = (judge: () => Promise<PushAnswer>, batch: SyncBatch) => PushAnswer | Promise<PushAnswer>;

const now = () => currentTime().getTime();

/** For tests of sending: what happens to each batch is told beforehand. */
export class ScriptedServer extends SimulatedServer {
  /** All that this device has sent, in order. */
  readonly batches: SyncBatch[] = [];
  readonly #accidents: Accident[] = [];

  constructor() {
    super(now, 500);
  }

  get lastSeq(): number {
    return Math.max(0, ...this.rows.map(({ seq }) => seq));
  }

  override async push(body: string): Promise<PushAnswer> {
    const batch: SyncBatch = JSON.parse(body);
    this.batches.push(batch);
    const judge = () => super.push(JSON.stringify(batch));
    const accident = this.#accidents.shift();
    return accident ? accident(judge, batch) : judge();
  }

  /** What happens to the next batch; called again, to the one after it. */
  next(accident: Accident): void {
    this.#accidents.push(accident);
  }

  /** The next batch is stored, but nobody hears of it. */
  loseNextAnswer(): void {
    this.next(async (judge) => {
      await judge();
      throw new SyncNetworkError("TypeError");
    });
  }

  answerNext(status: number, json: PushAnswer["json"]): void {
    this.next(() => ({ status, headers: { retryAfter: null, replayed: false }, json }));
  }

  /** Another device of the teacher sends this. */
  async takeFromElsewhere(...changes: SyncChange[]): Promise<void> {
    const batch: SyncBatch = { batchId: createBatchId(), deviceTime: new Date(now()).toISOString(), changes };
    await super.push(JSON.stringify(batch));
  }

  /** For one call of the push or of the initial upload. */
  context(fields: Partial<PushContext> = {}): PushContext {
    return {
      db,
      transport: this,
      now,
      limits: { ...DEFAULT_PUSH_LIMITS },
      epoch: 0,
      ...fields,
    };
  }
}
