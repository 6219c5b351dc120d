import { restartActiveClassroomStore } from "@/shell/classroom/active-classroom";
import type { AppSettings } from "@/store/core/records";
import { accountKeyOf, readSettingsRow, writeSyncSettings } from "@/store/core/settings-row";
import {
  hasServerSeqs,
  isOnboardingOnly,
  localCounts,
  switchLocalDataToAccount,
  tablesOfSwitch,
} from "./account-switch";
import { askServer, type PullContext } from "./pull/ask-server";
import { syncLog } from "./send/sync-log";
import { type StoppedRound, stoppedRound } from "./stopped-round";

/**
 * Another phone number leads to another account. Where only one side holds the teacher's records, they are brought
 * together; where both do, she decides. Gives nothing when the round may go on.
 */
export async function checkSyncAccount(
  { db, transport, now }: Pick<PullContext, "db" | "transport" | "now">,
  settings: AppSettings,
): Promise<StoppedRound | undefined> {
  const accountKey = accountKeyOf(settings);
  if (!accountKey) return undefined;
  if (settings.syncAccountChoice?.accountKey === accountKey) return awaitChoice("choice_pending");
  const asked = await askServer({ now }, () => transport.status());
  if ("failure" in asked) return stoppedRound("account", asked.failure);
  const { hasServerData, counts, lastSeq } = asked.body;
  const at = new Date(now()).toISOString();
  const hasSeqs = await hasServerSeqs(db);

  const outcome = await db.transaction("rw", tablesOfSwitch(db), async () => {
    // She may have signed in with yet another number, or recorded something, since the question was asked.
    if (accountKeyOf(await readSettingsRow(db)) !== accountKey) return "moved";
    if (hasServerData !== true) {
      await switchLocalDataToAccount(db, accountKey, at, "adopt", hasSeqs);
      const epoch = (await readSettingsRow(db))?.syncEpoch ?? 0;
      if (lastSeq === 0)
        await writeSyncSettings(db, { syncEchoTrack: { epoch, ranges: [], tainted: false } });
      return "adopted";
    }
    if (await isOnboardingOnly(db)) {
      await switchLocalDataToAccount(db, accountKey, at, "set_aside");
      await db.appSettings.update(settings.id, { activeClassroomId: undefined });
      return "setAside";
    }
    const server = { classrooms: counts?.classrooms ?? 0, students: counts?.students ?? 0 };
    await writeSyncSettings(db, {
      syncAccountChoice: { accountKey, local: await localCounts(db), server, at },
    });
    return "choice";
  });
  // Otherwise she would read that her classroom was deleted on another device.
  if (outcome === "setAside") await restartActiveClassroomStore();
  if (outcome === "moved") return stoppedRound("account", "epoch");
  if (outcome === "choice") {
    syncLog("switch", { choice: 1 });
    return awaitChoice("choice_asked");
  }
  syncLog("switch", { setAside: Number(outcome === "setAside"), adopted: Number(outcome === "adopted") });
  return undefined;
}

function awaitChoice(code: string): StoppedRound {
  const detail = { http: 0, code };
  return stoppedRound("account", { kind: "stop", reason: "account_switch", retryAfterMs: null, detail });
}
