import { currentTime } from "@/platform/clock";
import { clearOnboardingThemeChoice, readOnboardingThemeChoice } from "@/setup/wizard/theme-choice";
import { adoptActiveClassroom, getActiveClassroomId } from "@/shell/classroom/active-classroom";
import type { LocalDatabase } from "@/store/core/db";
import { isLive } from "@/store/core/ids";
import { readSettingsRow } from "@/store/core/settings-row";
import type { SyncCounts } from "@/store/core/sync-settings";
import { archivedAtOf } from "@/store/rules/classrooms";
import { compareText } from "@/store/rules/text-order";
import type { FailedRestore } from "../../engine/account-restore-texts";
import { askServer } from "../../engine/pull/ask-server";
import { isRoundRunning, waitForRound } from "../../engine/round-tracking";
import type { SyncTransport } from "../../engine/send/transport";
import { runSyncRound, type SyncRoundOptions } from "../../engine/sync-round";

/* A new phone of a teacher who has an account: are her records on the server, and can they come here? */

export type ServerDataProbe =
  { kind: "unavailable" } | { kind: "no_data" } | { kind: "has_data"; counts: SyncCounts };

export async function probeServerData(
  transport: SyncTransport | null,
  now = () => currentTime().getTime(),
): Promise<ServerDataProbe> {
  if (!transport) return { kind: "unavailable" };
  const asked = await askServer({ now }, () => transport.status()).catch(() => undefined);
  if (!asked || "failure" in asked) return { kind: "unavailable" };
  const { hasServerData, withdrawn, counts } = asked.body;
  if (hasServerData !== true || withdrawn === true) return { kind: "no_data" };
  return {
    kind: "has_data",
    counts: { classrooms: counts?.classrooms ?? 0, students: counts?.students ?? 0 },
  };
}

/** With `choice` the teacher has to decide first between what is here and what the account holds. */
export type AccountPullResult = { ok: true; choice?: true } | ({ ok: false } & FailedRestore);

interface AccountPullOptions extends SyncRoundOptions {
  sleep?: (ms: number) => Promise<unknown>;
  maxRounds?: number;
  adoptActive?: (id: string) => Promise<void>;
  currentActiveId?: () => Promise<string | undefined>;
}

const RETRY_MS = 700;

/** Runs rounds until all of the account's records are here, and ends the first run with them. */
export async function pullAccountData({
  sleep = (ms) => new Promise((resolve) => setTimeout(resolve, ms)),
  maxRounds = 20,
  adoptActive = adoptActiveClassroom,
  currentActiveId = getActiveClassroomId,
  ...round
}: AccountPullOptions): Promise<AccountPullResult> {
  const { db } = round;
  let reason = "busy";
  let turn = 0;
  while (turn < maxRounds) {
    const result = await runSyncRound(round);
    if (result.status === "ok" && !result.initialPending) {
      await ensureActiveClassroom(db, adoptActive, currentActiveId);
      await finishOnboardingAfterPull(db);
      return { ok: true };
    }
    if (result.status === "stopped") {
      const { retryAfterMs, detail } = result;
      if (result.reason === "account_switch") {
        await finishOnboardingAfterPull(db);
        return { ok: true, choice: true };
      }
      const goesOnAtOnce = result.reason === "backoff" && retryAfterMs === 0;
      if (!goesOnAtOnce) return { ok: false, reason: result.reason, retryAfterMs, detail };
    }
    if (result.status === "skipped") {
      reason = result.reason;
      if (reason === "off") return { ok: false, reason };
      if (reason === "busy" && isRoundRunning(db.name)) {
        await waitForRound(db.name);
        continue;
      }
      await sleep(RETRY_MS);
    }
    turn++;
  }
  return { ok: false, reason };
}

/** A new phone opens in a classroom of this year, where there is one. */
export async function ensureActiveClassroom(
  database: LocalDatabase,
  adopt: (id: string) => Promise<void>,
  currentActiveId: () => Promise<string | undefined>,
): Promise<void> {
  const classrooms = await database.classrooms.filter(isLive).toArray();
  const activeId = await currentActiveId();
  if (classrooms.some(({ id }) => id === activeId)) return;
  const oldestFirst = classrooms.sort((a, b) => compareText(a.createdAt ?? "", b.createdAt ?? ""));
  const chosen = oldestFirst.find((classroom) => !archivedAtOf(classroom)) ?? oldestFirst[0];
  if (chosen) await adopt(chosen.id);
}

export async function finishOnboardingAfterPull(database: LocalDatabase): Promise<void> {
  const row = await readSettingsRow(database);
  if (!row) return;
  const theme = readOnboardingThemeChoice();
  await database.appSettings.update(row.id, { onboardingCompleted: true, ...(theme && { theme }) });
  clearOnboardingThemeChoice();
}
