import { revertedToOriginal } from "@/content/model/reverted-to-original";
import { isAppCreated } from "@/content/model/topic-ownership";
import { outdatePackage } from "@/content/packages/installed-packages";
import { currentTime } from "@/platform/clock";
import { restartActiveClassroomStore } from "@/shell/classroom/active-classroom";
import type { LocalDatabase } from "@/store/core/db";
import type { LessonContent } from "@/store/core/records";
import { accountKeyOf, readSettingsRow, writeSyncSettings } from "@/store/core/settings-row";
import { SYNC_STATE_FIELDS, stripSyncState } from "@/store/core/stamped-writes";
import type { SyncAccountChoice } from "@/store/core/sync-settings";
import { SYNC_TABLES } from "@/store/rules/sync-entities";
import type { PreReplaceBackupResult } from "../backup/save-before-replace";
import {
  hasServerSeqs,
  initialUploadAfterSwitch,
  switchLocalDataToAccount,
  tablesOfSwitch,
} from "../engine/account-switch";
import { askServer } from "../engine/pull/ask-server";
import { withSyncPaused } from "../engine/round-tracking";
import { visitInPieces } from "../engine/rows-in-pieces";
import { syncLog } from "../engine/send/sync-log";
import { appTransport, type SyncTransport } from "../engine/send/transport";
import { isTopicRow, type SyncedRow, syncedTable, type TopicRow } from "../engine/synced-row";

/* Both this device and the account hold the teacher's records, and she has said what shall become of them. */

type Unasked = { ok: false; reason: "no_choice" | "stale" };

/** The question as it stands. One about another account than the present one is dropped. */
export async function resolveAccountChoice(
  database: LocalDatabase,
): Promise<SyncAccountChoice | "none" | "stale"> {
  const settings = await readSettingsRow(database);
  const choice = settings?.syncAccountChoice;
  if (!choice) return "none";
  if (choice.accountKey === accountKeyOf(settings)) return choice;
  await writeSyncSettings(database, { syncAccountChoice: undefined });
  return "stale";
}

/** All that is here joins the account, and nothing is deleted. */
export async function mergeIntoAccount(
  database: LocalDatabase,
  now = currentTime,
): Promise<{ ok: true } | Unasked> {
  const choice = await resolveAccountChoice(database);
  if (typeof choice === "string") return unasked(choice);
  await withSyncPaused(async () => {
    const hasSeqs = await hasServerSeqs(database);
    await switchLocalDataToAccount(database, choice.accountKey, now().toISOString(), "adopt", hasSeqs);
  });
  syncLog("choice", { merge: 1 });
  return { ok: true };
}

/** The account's records take the place of those here, of which a file is saved first. Without the file all stays. */
export async function takeAccountData(
  database: LocalDatabase,
  save: () => Promise<PreReplaceBackupResult>,
  openTransport: (database: LocalDatabase) => Promise<SyncTransport | null> = appTransport,
): Promise<PreReplaceBackupResult | Unasked> {
  const choice = await resolveAccountChoice(database);
  if (typeof choice === "string") return unasked(choice);
  const saved = await save().catch(() => ({ ok: false, reason: "failed" }) as const);
  if (!saved.ok) {
    syncLog("choice", { account: 0, saved: 0 });
    return saved;
  }
  // Days may have passed since the question: with nothing to fetch, this device holds the only records.
  if (await isAccountEmpty(await openTransport(database))) {
    await writeSyncSettings(database, { syncAccountChoice: undefined });
    return unasked("stale");
  }
  const isReplaced = await withSyncPaused(async () => {
    // While she looked for the file here, she may have answered in another tab and gone on recording there.
    const current = await resolveAccountChoice(database);
    if (typeof current === "string" || current.at !== choice.at) return false;
    await replaceWithAccountData(database, choice.accountKey);
    return true;
  });
  if (!isReplaced) return unasked("stale");
  await restartActiveClassroomStore();
  syncLog("choice", { account: 1, saved: 1 });
  return saved;
}

const unasked = (state: "none" | "stale"): Unasked => ({
  ok: false,
  reason: state === "none" ? "no_choice" : state,
});

/** False too where nobody answers: then the records come with the network. */
async function isAccountEmpty(transport: SyncTransport | null): Promise<boolean> {
  if (!transport) return false;
  const asked = await askServer({ now: () => currentTime().getTime() }, () => transport.status());
  if (!("failure" in asked)) return asked.body.hasServerData !== true || asked.body.withdrawn === true;
  const { failure } = asked;
  return (
    typeof failure !== "string" &&
    failure.kind === "stop" &&
    (failure.reason === "account_deleted" || failure.reason === "sync_withdrawn")
  );
}

const TRACES = [...SYNC_STATE_FIELDS, "teacherPlanOrder"];

/** Makes room for all that the account holds; the next round fetches it from the beginning. */
export async function replaceWithAccountData(database: LocalDatabase, accountKey: string): Promise<void> {
  const { teachingProgress, contentPackages } = database;
  const tables = [...tablesOfSwitch(database), teachingProgress, contentPackages];
  await database.transaction("rw", tables, async () => {
    for (const name of SYNC_TABLES) if (name !== "lessonContent") await syncedTable(database, name).clear();
    await visitInPieces(database, "lessonContent", (rows) => takeBackTopics(database, rows));
    await teachingProgress.clear();

    const settings = await readSettingsRow(database);
    if (!settings) return;
    await database.appSettings.update(settings.id, {
      // Otherwise she would read that her classroom was deleted on another device.
      activeClassroomId: undefined,
      syncAccountId: accountKey,
      syncCursor: 0,
      syncEpoch: (settings.syncEpoch ?? 0) + 1,
      syncLostCount: 0,
      syncPendingBatch: undefined,
      ...initialUploadAfterSwitch("set_aside"),
    });
  });
}

/** Her own topics go, and those that she has made of official ones are official again: the account has its own of both. */
async function takeBackTopics(database: LocalDatabase, rows: SyncedRow[]): Promise<void> {
  const topics = rows.filter((row) => isTopicRow("lessonContent", row));
  const official = topics.filter((topic) => !isAppCreated(topic) && isTouched(topic)).map(asOfficial);
  await database.lessonContent.bulkDelete(topics.filter(isAppCreated).map(({ id }) => id));
  await database.lessonContent.bulkPut(official);
  for (const topic of official)
    if (topic.source === "index") await outdatePackage(database.contentPackages, topic);
}

function isTouched(topic: TopicRow): boolean {
  return topic.source === "local" || TRACES.some((field) => field in topic);
}

function asOfficial(topic: LessonContent): LessonContent {
  const content = stripSyncState(topic.source === "local" ? revertedToOriginal(topic) : topic);
  const { teacherPlanOrder, ...official } = content;
  return official;
}
