import type { LocalDatabase } from "@/store/core/db";
import { readSettingsRow, writeSyncSettings } from "@/store/core/settings-row";
import type { SyncSettings } from "@/store/core/sync-settings";
import { RECORD_TABLES } from "@/store/rules/sync-entities";

/** Kinds of records, under the names that the server knows. */
export interface EntitySets {
  /** What this version synchronises. */
  app: readonly string[];
  /** What every version has synchronised since the first. */
  baseline: readonly string[];
}

export const SYNC_ENTITY_SETS: EntitySets = {
  app: [...RECORD_TABLES, "attendanceDay", "examSheet"],
  // Written out, for it never grows: a kind that comes later is fetched once by devices that have passed it by.
  baseline: [
    "teachers",
    "classrooms",
    "students",
    "weeklySchedules",
    "lessonRecords",
    "homework",
    "studentNotes",
    "dailyNotes",
    "lessonContent",
    "classroomQuestions",
    "exams",
    "parentMessages",
    "skippedTopics",
    "aiResults",
    "mergedSessions",
    "parentMeetings",
    "attendanceDay",
    "examSheet",
  ],
};

export function sortedNames(...lists: Iterable<string>[]): string[] {
  return [...new Set(lists.flatMap((list) => [...list]))].sort();
}

export function areSameEntities(a: unknown, b: unknown): boolean {
  return isNameList(a) && isNameList(b) && String(sortedNames(a)) === String(sortedNames(b));
}

function isNameList(value: unknown): value is string[] {
  return Array.isArray(value) && value.every((name) => typeof name === "string");
}

/** Brings the list of kinds that the cursor covers up to date: another version may have moved it meanwhile. */
export async function refreshKnownEntities(database: LocalDatabase, sets: EntitySets): Promise<void> {
  if (!knownEntitiesPatch(await readSettingsRow(database), sets)) return;
  await database.transaction("rw", database.appSettings, async () => {
    const patch = knownEntitiesPatch(await readSettingsRow(database), sets);
    if (patch) await writeSyncSettings(database, patch);
  });
}

function knownEntitiesPatch(
  row: SyncSettings | null,
  { app, baseline }: EntitySets,
): Partial<SyncSettings> | undefined {
  const cursor = row?.syncCursor ?? 0;
  const stored = row?.knownSyncEntities;
  const isCurrent = row?.knownSyncEntitiesCursor === cursor;
  // Whoever moved the cursor since may have passed by everything but the first kinds.
  const trusted = sortedNames(stored ?? baseline).filter(
    (name) => (stored && isCurrent) || baseline.includes(name),
  );
  const known = cursor === 0 ? sortedNames(trusted, app) : trusted;
  if (isCurrent && areSameEntities(stored, known)) return undefined;
  return { knownSyncEntities: known, knownSyncEntitiesCursor: cursor };
}
