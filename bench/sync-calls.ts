import type { openServer } from "../server/server";
import { median } from "./median";

type Server = Awaited<ReturnType<typeof openServer>>;

const EDITED_AT = "2026-10-05T08:00:00.000Z";
const DAYS = 6300;
const DAYS_IN_BATCH = 90;

/** Milliseconds that a device waits for the server on the same machine. */
export async function timeToSync(server: Server, origin: string): Promise<{ push: number; pull: number }> {
  const call = await signIn(server, origin);
  let batches = 0;
  const push = async (changes: object[]) => {
    const start = performance.now();
    await call("/sync/push", { batchId: `${batches++}`, deviceTime: EDITED_AT, changes });
    return performance.now() - start;
  };

  const pushes: number[] = [];
  for (let round = 0; round < 9; round++) pushes.push(await push(fiveHundredNotes(round)));
  for (let day = 0; day < DAYS; day += DAYS_IN_BATCH)
    await push(Array.from({ length: DAYS_IN_BATCH }, (_, index) => classDay(day + index)));

  const start = performance.now();
  for (let [cursor, hasMore] = [0, true]; hasMore; ) {
    const page = await call(`/sync/pull?cursor=${cursor}&limit=500&entities=attendanceDay`);
    cursor = page.nextCursor;
    hasMore = page.hasMore;
  }
  return { push: median(pushes), pull: performance.now() - start };
}

/** Gives the calls of a device whose teacher has an account. */
async function signIn({ database }: Server, origin: string) {
  const headers: Record<string, string> = {};
  async function call(path: string, body?: object) {
    const response = await fetch(`${origin}/api/v1${path}`, {
      method: body ? "POST" : "GET",
      headers,
      body: body && JSON.stringify(body),
    });
    if (!response.ok) throw new Error(`${path} was answered with ${response.status}.`);
    return response.json();
  }
  const { deviceId, token } = await call("/device/register", { platform: "web", appVersion: "bench" });
  headers.Authorization = `Bearer ${token}`;
  await database.run(
    "UPDATE accounts SET phone = '09120000000' WHERE id = (SELECT account_id FROM devices WHERE id = ?)",
    [deviceId],
  );
  return call;
}

const fiveHundredNotes = (round: number) =>
  Array.from({ length: 500 }, (_, index) => ({
    entity: "studentNotes",
    id: `note-${round}-${index}`,
    op: "upsert",
    baseSeq: 0,
    editedAt: EDITED_AT,
    payload: {
      studentId: `student-${index}`,
      title: "مشارکت در کلاس",
      content: "امروز با حوصله به دوستش کمک کرد تا مسئله را حل کند.",
      type: "positive",
      date: EDITED_AT,
      createdAt: EDITED_AT,
      updatedAt: EDITED_AT,
    },
  }));

function classDay(day: number) {
  const present = { status: "present", editedAt: EDITED_AT };
  const students = Array.from({ length: 40 }, (_, place) => [`student-${place}`, present]);
  return {
    entity: "attendanceDay",
    id: `ad_class_${day}`,
    op: "patch",
    baseSeq: 0,
    payload: { classroomId: "class", date: String(day) },
    entries: Object.fromEntries(students),
  };
}
