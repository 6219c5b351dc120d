import { db } from "@/store/core/db";
import { NOTICE_VERSION, readSettingsRow, writeSyncSettings } from "@/store/core/settings-row";
import type { SyncSettings } from "@/store/core/sync-settings";
import type { PulledSheet } from "@/store/core/wire";
import { repositories } from "@/store/repositories/repositories";
import { applyInSteps } from "@/sync/engine/pull/apply-pull-page";
import { SYNC_ENTITY_SETS } from "@/sync/engine/pull/known-entities";
import { emptyPullStats } from "@/sync/engine/pull-stats";
import { countQueued } from "@/sync/engine/send/gather-unsent";
import { runSyncRound } from "@/sync/engine/sync-round";
import { emptyTouched } from "@/sync/engine/touched";
import { SimulatedServer } from "@/sync/simulation/simulated-server";
import { dayOf, range } from "./row-parts";
import type { BenchRow } from "./rows";

/** Class days on a page of the server: about 256 KB. */
const DAYS_ON_PAGE = 60;

/** What synchronisation does while the teacher works. */
export async function prepareSyncRows(classroom: string, tap: (round: number) => Promise<unknown>) {
  const { id } = await repositories.appSettings.ensureSettings();
  await db.appSettings.update(id, { phone: "0912", deviceToken: "token" });
  await writeSyncSettings(db, {
    syncNoticeAckVersion: NOTICE_VERSION,
    syncAccountId: "phone:0912",
    syncInitialUploadDone: true,
    syncRepairVersion: 1,
  });
  const server = new SimulatedServer(Date.now, 500);
  const round = () => runSyncRound({ db, transport: server });
  // It sends what the seed has left, and looks through all rows for doubles.
  await round();

  let storing: Promise<unknown> | undefined;
  const rows: BenchRow[] = [
    { name: "count the unsent rows of all tables", limit: "30 ms", run: () => countQueued(db) },
    { name: "a round that finds nothing new", limit: "200 ms", run: round },
    {
      name: "store a tap while a pulled page is stored",
      limit: "300 ms",
      async prepare(number) {
        await storing;
        const settings = await readSettingsRow(db);
        storing = storePage(classroom, number, settings);
        // Comes after the first part of the page, so that the tap meets the next one.
        await readSettingsRow(db);
      },
      run: tap,
    },
  ];
  return rows;
}

function storePage(classroom: string, number: number, settings: SyncSettings | null): Promise<void> {
  const { syncCursor: cursor = 0, syncEpoch: epoch = 0 } = settings ?? {};
  const changes = range(DAYS_ON_PAGE).map((day): PulledSheet => {
    const seq = cursor + day + 1;
    const date = dayOf(2026, day);
    const entry = { status: number % 2 ? "late" : "present", s: seq, t: Date.now() };
    const entries = range(40).map((student) => [`${classroom}-s${student}`, entry]);
    return {
      seq,
      entity: "attendanceDay",
      id: `ad_${classroom}_${date}`,
      header: { classroomId: classroom, date },
      entries: Object.fromEntries(entries),
    };
  });
  const page = { changes, nextCursor: cursor + DAYS_ON_PAGE, hasMore: false };
  const mode = { kind: "normal", known: SYNC_ENTITY_SETS.app } as const;
  return applyInSteps(db, page, { cursor, epoch }, emptyPullStats(), emptyTouched(), () => mode);
}
