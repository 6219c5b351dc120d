import { browserStorage } from "@/platform/storage";
import { getTodayString } from "@/store/rules/dates";

/*
 * The day's briefing as the device keeps it: the first that succeeds is shown all day. The home page asks here whether
 * to keep a place for the card, so this file stays small.
 */

const DATE_KEY = "ai_daily_briefing_date";
const TEXT_KEY = "ai_daily_briefing";
const QUOTA_KEY = "ai_daily_briefing_quota_date";

export interface DailyBriefing {
  /** May be empty when there are points. */
  greeting: string;
  points: string[];
  focus?: string;
}

/** Beside the text that was written last stand those of the other classrooms: a switch and back costs no request. */
interface StoredBriefing extends DailyBriefing {
  classroomId?: string;
  byClassroom?: Readonly<Record<string, DailyBriefing>>;
}

/** Today's briefing of this classroom. One stored without a classroom belongs to all. */
export function readBriefing(classroomId: string): DailyBriefing | undefined {
  const stored = readToday();
  if (!stored) return undefined;
  const { classroomId: owner, byClassroom, ...briefing } = stored;
  return owner === undefined || owner === classroomId ? briefing : byClassroom?.[classroomId];
}

export function writeBriefing(classroomId: string, briefing: DailyBriefing): void {
  const byClassroom = { ...readToday()?.byClassroom, [classroomId]: briefing };
  // The text first: in a full storage yesterday's would else count as today's.
  const isStored = browserStorage.writeJson(TEXT_KEY, { ...briefing, classroomId, byClassroom });
  if (isStored) browserStorage.write(DATE_KEY, getTodayString());
}

function readToday(): StoredBriefing | undefined {
  const text = browserStorage.read(TEXT_KEY);
  if (!text || browserStorage.read(DATE_KEY) !== getTodayString()) return undefined;
  const stored = browserStorage.readJson(TEXT_KEY);
  return isStoredBriefing(stored) ? stored : fromPlainText(text);
}

/** Once the server has refused for today, nothing is asked until tomorrow. */
export function isQuotaUsedUp(): boolean {
  return browserStorage.read(QUOTA_KEY) === getTodayString();
}

export function rememberUsedUpQuota(): void {
  browserStorage.write(QUOTA_KEY, getTodayString());
}

function isStoredBriefing(value: unknown): value is StoredBriefing {
  return typeof value === "object" && value !== null && "points" in value && Array.isArray(value.points);
}

/** Early versions kept the model's own lines. */
function fromPlainText(text: string): DailyBriefing {
  const lines = text
    .split("\n")
    .map((line) => line.replace(/^\s*[-*•]\s*/, "").trim())
    .filter(Boolean);
  const [greeting = text.trim(), ...points] = lines;
  return { greeting, points: points.slice(0, 3) };
}
