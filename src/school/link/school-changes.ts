import { currentTime } from "@/platform/clock";
import { browserStorage } from "@/platform/storage";
import { refreshActiveClassroomStore } from "@/shell/classroom/active-classroom";
import { isCaughtUp } from "@/shell/status/sync-status";
import { db } from "@/store/core/db";
import { now } from "@/store/core/ids";
import { isSyncRunnable, readSettingsRow } from "@/store/core/settings-row";
import { isReadOnlyMode } from "@/store/core/write-guards";
import { repositories } from "@/store/repositories/repositories";
import { classroomSchoolLinkOf, isSchoolLinkActive, withUnlinkedAt } from "@/store/rules/school-link";
import type { SchoolSchedule } from "@/store/rules/school-schedule";
import { applyChanges } from "./apply-changes";
import { addCounts, type ChangeCounts, changeNotice, NO_CHANGES } from "./change-counts";
import { type LinkedClassroom, linkedClassrooms } from "./linked-classrooms";
import { flushPendingRelinks } from "./relinks";
import { schoolNotices } from "./school-notices";
import { schoolOfferApi } from "./school-offer-api";
import { schoolSchedules } from "./school-schedules";
import { flushPendingShares } from "./shares";

/** Over all classrooms of a run. */
export interface ChangeTotals extends Omit<ChangeCounts, "gradeHeld"> {
  unlinked: number;
  relinked: number;
}

const MIN_GAP_MS = 60_000;
const MAX_PAGES = 20;

let running: Promise<ChangeTotals | null> | undefined;
let lastStart = Number.NEGATIVE_INFINITY;

/**
 * Brings every linked classroom to what its school says now. Null when there was nothing to ask, or too early, or when
 * it failed: the next run goes on from there. Never rejects.
 */
export function runSchoolChanges(
  options: { now?: () => number; force?: boolean } = {},
): Promise<ChangeTotals | null> {
  const { now: clock = () => currentTime().getTime(), force = false } = options;
  if (running) return running;
  const time = clock();
  // The clock may have been set back.
  if (!force && Math.abs(time - lastStart) < MIN_GAP_MS) return Promise.resolve(null);
  running = run(() => {
    lastStart = time;
  })
    .catch((error: unknown) => {
      console.error("The schools' changes could not be stored", error);
      return null;
    })
    .finally(() => {
      running = undefined;
    });
  return running;
}

async function run(onStart: () => void): Promise<ChangeTotals | null> {
  const settings = await readSettingsRow(db);
  if (isReadOnlyMode(db.name)) return null;
  // Students that another device has already added must come from there, together with what she has typed about them.
  if (isSyncRunnable(settings) && !isCaughtUp()) return null;
  onStart();
  // Before the links: a classroom accepted in between would seem to have lost its own.
  const classrooms = await linkedClassrooms();
  if (!classrooms.length) return null;
  const links = await schoolOfferApi.links();
  if (!links.ok) return null;
  await flushPendingShares();
  await flushPendingRelinks();

  const linkIds = new Set(links.data.map(({ linkId }) => linkId));
  const epoch = settings?.syncEpoch ?? 0;
  const time = now();
  const { gradeHeld: _, ...none } = NO_CHANGES;
  const totals: ChangeTotals = { ...none, unlinked: 0, relinked: 0 };
  for (const linked of classrooms) {
    const isActive = isSchoolLinkActive(linked.link);
    if (!linkIds.has(linked.link.linkId)) {
      if (isActive) {
        await cutLink(linked, time);
        totals.unlinked++;
      }
      continue;
    }
    const current = isActive ? linked : await restoreLink(linked);
    if (!current) continue;
    await repositories.classroom.listDeletedStudents(linked.classroom.id);
    if (!isActive) totals.relinked++;
    addCounts(totals, await readFeed(current, epoch));
  }
  if (totals.added || totals.unlinked || totals.relinked || totals.classroom)
    await refreshActiveClassroomStore();
  return totals;
}

async function cutLink({ classroom, link }: LinkedClassroom, time: string): Promise<void> {
  await repositories.classroom.writeSchoolLink(classroom.id, (copy) => withUnlinkedAt(copy, time));
  schoolNotices.add(
    "پیوند مدرسه قطع شد",
    `کلاس «${classroom.name}» دیگر به «${link.organizationName}» وصل نیست. همه‌ی داده‌ی کلاس نزد تو می‌ماند و نام و کد ملی دانش‌آموزان را دوباره خودت ویرایش می‌کنی.`,
  );
}

async function restoreLink({ classroom }: LinkedClassroom): Promise<LinkedClassroom | undefined> {
  const restored = await repositories.classroom.writeSchoolLink(classroom.id, (copy) => withUnlinkedAt(copy));
  const link = classroomSchoolLinkOf(restored);
  return restored && link ? { classroom: restored, link } : undefined;
}

async function readFeed(linked: LinkedClassroom, epoch: number): Promise<ChangeCounts> {
  const { linkId } = linked.link;
  const counts = { ...NO_CHANGES };
  let cursor = readCursor(linkId, epoch);
  let schedule: SchoolSchedule | undefined;
  try {
    for (let pages = 0; pages < MAX_PAGES; pages++) {
      const page = await schoolOfferApi.changes(linkId, cursor);
      if (!page.ok) break;
      const changed = await applyChanges(linked, page.data);
      addCounts(counts, changed);
      counts.gradeHeld ||= changed.gradeHeld;
      schedule = page.data.schedule ?? schedule;
      cursor = page.data.nextCursor;
      writeCursor(linkId, cursor, epoch);
      if (!page.data.hasMore) break;
    }
  } finally {
    // The pages before a failure are stored, and no later run tells of them.
    if (schedule) schoolSchedules.save(linkId, schedule);
    const notice = changeNotice(counts);
    if (notice) schoolNotices.add(`تغییرات مدرسه در «${linked.classroom.name}»`, notice);
  }
  return counts;
}

const cursorKey = (linkId: string) => `dorvik-m4b-cursor:${db.name}:${linkId}`;
const epochKey = (linkId: string) => `dorvik-m4b-cursor-epoch:${db.name}:${linkId}`;

/** A restored backup has undone what was read before: then all of it is read again. */
function readCursor(linkId: string, epoch: number): number {
  if (Number(browserStorage.read(epochKey(linkId))) !== epoch) return 0;
  const cursor = Number(browserStorage.read(cursorKey(linkId)));
  return Number.isFinite(cursor) && cursor > 0 ? cursor : 0;
}

function writeCursor(linkId: string, cursor: number, epoch: number): void {
  browserStorage.write(cursorKey(linkId), String(cursor));
  browserStorage.write(epochKey(linkId), String(epoch));
}
