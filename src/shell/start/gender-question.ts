import { browserStorage } from "@/platform/storage";
import { db } from "@/store/core/db";
import { createLiveQueryStore } from "@/store/core/live-query-store";
import { isWithdrawn, readSettingsRow } from "@/store/core/settings-row";
import { repositories } from "@/store/repositories/repositories";
import { getTodayString } from "@/store/rules/dates";
import { teacherGender } from "@/store/rules/teacher-gender";

const LOG_KEY = "dorvik.gender-confirm.asked";
const MOST_DAYS = 3;

/** Whether the application doesn't know yet how to address the teacher, and could store her answer. */
export const genderQuestion = createLiveQueryStore<boolean>({
  async fetch() {
    const [settings, teacher] = await Promise.all([readSettingsRow(db), repositories.teacher.getCurrent()]);
    if (!teacher || !settings?.onboardingCompleted || isWithdrawn(settings)) return false;
    return teacherGender(teacher) === undefined;
  },
  fallback: false,
  fingerprint: String,
});

/** The days on which the question was shown. */
interface AskLog {
  count: number;
  lastDay: string;
}

/** Once a day, on three days. */
export function mayAskGender(): boolean {
  const log = readLog();
  return !log || (log.count < MOST_DAYS && log.lastDay !== getTodayString());
}

export function noteGenderAsked(): void {
  const log = readLog();
  const today = getTodayString();
  if (log?.lastDay !== today)
    browserStorage.writeJson(LOG_KEY, { count: (log?.count ?? 0) + 1, lastDay: today });
}

function readLog(): AskLog | undefined {
  const log = browserStorage.readJson(LOG_KEY);
  if (typeof log !== "object" || !log || !("count" in log && "lastDay" in log)) return undefined;
  const { count, lastDay } = log;
  return typeof count === "number" && typeof lastDay === "string" ? { count, lastDay } : undefined;
}
