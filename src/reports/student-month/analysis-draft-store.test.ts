import { beforeEach, expect, test, vi } from "vitest";
import { fixClock } from "@/testing/clock";
import { until } from "@/testing/until";
import { AnalysisDraftStore, type AnalysisStorage } from "./analysis-draft-store";

const keyOf = (monthKey: string) => ({ studentId: "student", classroomId: "class", monthKey });
const ABAN = keyOf("1405-08");
const MEHR = keyOf("1405-07");

beforeEach(() => localStorage.clear());

/** A storage whose saves end when the test says so. */
function createStore(options: Partial<AnalysisStorage> = {}) {
  const texts = new Map<string, string>();
  const saves: { text: string; finish: () => void; fail: () => void }[] = [];
  const store = new AnalysisDraftStore({
    load: async ({ monthKey }) => {
      const content = texts.get(monthKey);
      return content === undefined ? null : { content, updatedAt: "loaded", version: 1 };
    },
    save: ({ monthKey }, text) =>
      new Promise((resolve, reject) => {
        const finish = () => {
          texts.set(monthKey, text);
          resolve({ content: text, updatedAt: text, version: 1 });
        };
        saves.push({ text, finish, fail: () => reject(new Error("full")) });
      }),
    ...options,
  });
  const saveOf = (index: number) =>
    until(() => {
      const save = saves[index];
      if (!save) throw new Error("Not saving yet");
      return save;
    });
  return { store, texts, saves, saveOf };
}

test("typing is saved once she pauses, and at once when another month opens, under its own month", async () => {
  vi.useFakeTimers();
  const { store, texts, saves } = createStore();
  await store.open(ABAN);
  for (const text of ["م", "مت", "متن"]) {
    store.edit(text);
    await vi.advanceTimersByTimeAsync(1000);
  }
  expect(saves).toHaveLength(0);
  await vi.advanceTimersByTimeAsync(200);
  expect(saves.map(({ text }) => text)).toEqual(["متن"]);
  saves[0]?.finish();
  store.edit("متن بعد");
  const opened = store.open(MEHR);
  await vi.advanceTimersByTimeAsync(0);
  saves[1]?.finish();
  await opened;
  vi.useRealTimers();
  expect([...texts]).toEqual([["1405-08", "متن بعد"]]);
  expect(store.getSnapshot()).toMatchObject({ key: MEHR, text: "", status: "idle" });
});

test("saves never overtake each other, and the screen follows the latest", async () => {
  const { store, texts, saves, saveOf } = createStore();
  await store.open(ABAN);
  store.accept(ABAN, "اول");
  store.edit("دوم");
  store.flush();
  const first = await saveOf(0);
  expect(saves).toHaveLength(1);
  first.finish();
  const second = await saveOf(1);
  expect(store.getSnapshot()).toMatchObject({ text: "دوم", savedAt: "اول", status: "saving" });
  second.finish();
  await until(() => expect(store.getSnapshot()).toMatchObject({ savedAt: "دوم", status: "saved" }));
  expect(texts.get("1405-08")).toBe("دوم");
});

test("an analysis that comes late is stored for its month, and leaves an edit of another one waiting", async () => {
  const { store, texts, saveOf } = createStore({ debounceMs: 10 });
  await store.open(MEHR);
  store.edit("ویرایش مهر");
  store.accept(ABAN, "تحلیل آبان");
  (await saveOf(0)).finish();
  (await saveOf(1)).finish();
  await until(() => expect(store.getSnapshot().status).toBe("saved"));
  expect(Object.fromEntries(texts)).toEqual({ "1405-07": "ویرایش مهر", "1405-08": "تحلیل آبان" });
  expect(store.getSnapshot().text).toBe("ویرایش مهر");
});

test("an emptied field leaves the stored text", async () => {
  const { store, texts, saves } = createStore();
  texts.set("1405-08", "متن");
  await store.open(ABAN);
  store.edit(" ");
  store.flush();
  expect(store.getSnapshot().status).toBe("saved");
  await store.open(undefined);
  await store.open(ABAN);
  expect(store.getSnapshot()).toMatchObject({ text: "متن", hasSaved: true, savedAt: "loaded" });
  expect(saves).toHaveLength(0);
});

test("a text refused after its month was left comes back with it", async () => {
  const { store, texts, saveOf } = createStore();
  await store.open(ABAN);
  store.edit("متن");
  const closed = store.open(undefined);
  (await saveOf(0)).fail();
  await closed;
  await store.open(ABAN);
  expect(store.getSnapshot()).toMatchObject({ text: "متن", status: "error" });
  store.retry();
  (await saveOf(1)).finish();
  await until(() => expect(store.getSnapshot().status).toBe("saved"));
  expect(texts.get("1405-08")).toBe("متن");
});

test("a page that ends at once loses nothing: the next one saves what was typed, unless a newer text has come", async () => {
  const ended = createStore();
  ended.texts.set("1405-08", "متن قدیمی");
  await ended.store.open(ABAN);
  ended.store.edit("متن");

  const { store, texts, saveOf } = createStore();
  texts.set("1405-08", "متن قدیمی");
  await store.open(ABAN);
  expect(store.getSnapshot()).toMatchObject({ text: "متن", hasSaved: true, status: "saving" });
  (await saveOf(0)).finish();
  await until(() => expect(store.getSnapshot().status).toBe("saved"));
  expect(texts.get("1405-08")).toBe("متن");
  expect(localStorage).toHaveLength(0);

  store.edit("ویرایش");
  const later = createStore();
  later.texts.set("1405-08", "متن دستگاه دیگر");
  await later.store.open(ABAN);
  expect(later.store.getSnapshot()).toMatchObject({ text: "متن دستگاه دیگر", status: "idle" });
  expect(localStorage).toHaveLength(0);
});

test.each([1, 3])(
  "what another tab has typed last (second %i) outlives an older text that is saved in second 2",
  async (second) => {
    const [slow, other] = [createStore(), createStore()];
    await Promise.all([slow.store.open(ABAN), other.store.open(ABAN)]);
    fixClock("2026-11-08T08:00:00Z");
    slow.store.edit("باران");
    const typeThere = () => {
      fixClock(`2026-11-08T08:00:0${second}Z`);
      other.store.edit("آفتاب");
    };
    if (second < 2) typeThere();
    slow.store.flush();
    (await slow.saveOf(0)).finish();
    await until(() => expect(slow.store.getSnapshot().status).toBe("saved"));
    if (second > 2) typeThere();
    const next = createStore({
      load: async () => ({ content: "باران", updatedAt: "2026-11-08T08:00:02.000Z", version: 1 }),
    });
    await next.store.open(ABAN);
    expect(next.store.getSnapshot().text).toBe("آفتاب");
  },
);
