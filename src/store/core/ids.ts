import { currentTime } from "@/platform/clock";
import { createId } from "@/store/rules/create-id";
import { SYNC_ID_PATTERN } from "@/store/rules/sync-entities";
import type { BaseEntity } from "./records";

export const TEACHER_ID = "teacher";

/** Tables with one row for each natural key, held together by an id computed from that key. */
export const DETERMINISTIC_ID_TABLES = [
  "teachers",
  "weeklySchedules",
  "dailyNotes",
  "skippedTopics",
  "aiResults",
] as const;
export type DeterministicIdTable = (typeof DETERMINISTIC_ID_TABLES)[number];

/** Tables with random ids in which only one live row may stand for each natural key. */
export const NATURAL_DEDUPE_TABLES = ["attendance", "examResults"] as const;
export type NaturalDedupeTable = (typeof NATURAL_DEDUPE_TABLES)[number];

/** What an update may never change: another key means another id, so the row is deleted and a new one made. */
export const NATURAL_KEY_FIELDS: Record<DeterministicIdTable, readonly string[]> = {
  teachers: [],
  weeklySchedules: ["classroomId", "dayOfWeek", "lessonOrder", "weekParity"],
  dailyNotes: ["classroomId", "date"],
  skippedTopics: ["classroomId", "lessonContentId"],
  aiResults: ["studentId", "type", "monthKey", "subjectId"],
};

export function now(): string {
  return currentTime().toISOString();
}

export function createBaseEntity(): BaseEntity {
  const time = now();
  return { id: createId(), createdAt: time, updatedAt: time, deletedAt: null, version: 1 };
}

export function isLive(row: { readonly deletedAt?: unknown }): boolean {
  return !row.deletedAt;
}

const SAFE_TEXT = /^[A-Za-z0-9_.:-]*$/;

/** FNV-1a over UTF-16 units under two seeds. Two devices must compute the same id for the same key, in every version: this function can never change. */
export function syncIdHash(text: string): string {
  return fnv1a(text, 0x811c9dc5) + fnv1a(text, 0xcbf29ce4);
}

function fnv1a(text: string, seed: number): string {
  let hash = seed;
  for (let i = 0; i < text.length; i++) hash = Math.imul(hash ^ text.charCodeAt(i), 0x01000193);
  return (hash >>> 0).toString(36).padStart(7, "0");
}

/** Parts stay readable as long as the id fits the pattern; what does not fit is hashed, the longest part first. */
export function buildSyncId(prefix: string, parts: readonly string[]): string {
  const plain = [prefix, ...parts].join("_");
  if (SYNC_ID_PATTERN.test(plain)) return plain;

  const shown = parts.map((part) => (SAFE_TEXT.test(part) ? part : `x.${syncIdHash(part)}`));
  const longestFirst = [...parts.keys()]
    .filter((index) => shown[index] === parts[index])
    .sort((a, b) => (parts[b]?.length ?? 0) - (parts[a]?.length ?? 0));
  let id = [prefix, ...shown].join("_");
  while (!SYNC_ID_PATTERN.test(id)) {
    const index = longestFirst.shift();
    if (index === undefined) return `${prefix}_x.${syncIdHash(plain)}`;
    shown[index] = `x.${syncIdHash(parts[index] ?? "")}`;
    id = [prefix, ...shown].join("_");
  }
  return id;
}

function idFrom(prefix: string, parts: readonly (string | null)[]): string | null {
  const known = parts.filter((part) => part !== null);
  return known.length === parts.length ? buildSyncId(prefix, known) : null;
}

// The rows may be old or half filled: a part that is missing or of another kind gives no id.
function textPart(row: object, name: string): string | null {
  const value: unknown = Reflect.get(row, name);
  return typeof value === "string" && value !== "" ? value : null;
}

function numberPart(row: object, name: string): string | null {
  const value: unknown = Reflect.get(row, name);
  return Number.isInteger(value) ? String(value) : null;
}

function parityPart(row: object): string | null {
  const parity: unknown = Reflect.get(row, "weekParity") ?? null;
  if (parity === null) return "all";
  return parity === "odd" || parity === "even" ? parity : null;
}

export function weeklyScheduleId(row: object): string | null {
  return idFrom("ws", [
    textPart(row, "classroomId"),
    numberPart(row, "dayOfWeek"),
    numberPart(row, "lessonOrder"),
    parityPart(row),
  ]);
}

export function dailyNoteId(row: object): string | null {
  return idFrom("dn", [textPart(row, "classroomId"), textPart(row, "date")]);
}

export function skippedTopicId(row: object): string | null {
  return idFrom("sk", [textPart(row, "classroomId"), textPart(row, "lessonContentId")]);
}

export function aiResultId(row: object): string | null {
  const type = textPart(row, "type");
  if (type === "monthly_summary")
    return idFrom("ai", [textPart(row, "studentId"), type, textPart(row, "monthKey")]);
  if (type === "descriptive_report")
    return idFrom("ai", [textPart(row, "studentId"), type, textPart(row, "subjectId")]);
  return null;
}
