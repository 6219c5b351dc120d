import { authService } from "@/shell/server/auth-service";
import type { SyncStopReason } from "@/shell/status/sync-status";
import { db } from "@/store/core/db";
import { appAfterPull } from "../../engine/app-engine";
import { isRoundRunning, waitForRound, withSyncPaused } from "../../engine/round-tracking";
import { runSyncRound } from "../../engine/sync-round";
import { countUnsentChanges, type UnsentChanges } from "./unsent-changes";
import { reopenDatabase, stopAndWipe, type WipeError } from "./wipe";

const MAX_ROUNDS = 40;
const BUSY_MS = 700;

/** "rejected": the server has refused all that is left. */
export type UnsentReason = SyncStopReason | "off" | "busy" | "cancelled" | "rejected";

type SendResult = { ok: true } | { ok: false; unsent: number; reason: UnsentReason };

interface SendOptions {
  database?: typeof db;
  runRound?: () => ReturnType<typeof runSyncRound>;
  busyMs?: number;
  /** Is told how many changes wait, before the first round and after each. */
  onProgress: (waiting: number) => void;
  /** Asked before each round. One that runs goes on to its end. */
  isCancelled: () => boolean;
}

interface LogoutOptions {
  /** Also leaves when changes would be lost. */
  allowUnsent: boolean;
  wipe?: typeof stopAndWipe;
}

type LogoutResult =
  { ok: true } | { ok: false; error: "unsent"; unsent: number } | { ok: false; error: WipeError };

export const deviceExitService = {
  /**
   * Runs rounds until the server has everything, and one where nothing waits: the server may have been set back to a
   * copy, or the account withdrawn elsewhere. Rejects only where the local database fails.
   */
  async sendPending({
    database = db,
    runRound = () => runSyncRound({ db: database, afterPull: appAfterPull }),
    busyMs = BUSY_MS,
    onProgress,
    isCancelled,
  }: SendOptions): Promise<SendResult> {
    async function count(isAccountGone = false) {
      const unsent = await countUnsentChanges(database, isAccountGone);
      onProgress(unsent.waiting);
      return unsent;
    }

    let left = await count();
    for (let rounds = 0; (left.waiting > 0 || rounds === 0) && rounds < MAX_ROUNDS; rounds++) {
      if (isCancelled()) return outcomeOf(left, "cancelled");
      const round = await runRound();
      if (round.status === "skipped") {
        if (round.reason === "off") return outcomeOf(left, "off");
        if (round.reason === "busy" && isRoundRunning(database.name)) await waitForRound(database.name);
        else await new Promise((resolve) => setTimeout(resolve, busyMs));
      }
      left = await count(round.status === "stopped" && round.reason === "account_deleted");
      // One that was told to go on at once has only met a reset, or has more to upload.
      const isOver = round.status === "stopped" && !(round.reason === "backoff" && round.retryAfterMs === 0);
      if (isOver) return outcomeOf(left, round.reason);
    }
    return outcomeOf(left, isCancelled() ? "cancelled" : "busy");
  },

  /** Signs this device out and erases it. Without a network it is erased all the same. Rejects only where the local database fails. */
  logout({ allowUnsent, wipe = stopAndWipe }: LogoutOptions): Promise<LogoutResult> {
    return withSyncPaused(async () => {
      await reopenDatabase();
      if (!allowUnsent) {
        const unsent = total(await countUnsentChanges(db));
        if (unsent > 0) return { ok: false, error: "unsent", unsent };
      }
      await revokeThisDevice();
      const error = await wipe();
      return error ? { ok: false, error } : { ok: true };
    });
  },
};

const total = ({ waiting, refused }: UnsentChanges) => waiting + refused;

function outcomeOf(left: UnsentChanges, reason: UnsentReason): SendResult {
  const unsent = total(left);
  if (unsent === 0) return { ok: true };
  return { ok: false, unsent, reason: left.waiting === 0 ? "rejected" : reason };
}

async function revokeThisDevice(): Promise<void> {
  const list = await authService.listDevices();
  const own = list.ok && list.data.devices.find(({ isCurrent }) => isCurrent);
  if (own) await authService.revokeDeviceForLogout(own.id);
}
