import { expect, onTestFinished, test, vi } from "vitest";
import { freshDatabase } from "@/testing/database";
import { until } from "@/testing/until";
import { db } from "./db";
import { createLiveQueryStore, type LiveQueryStoreOptions } from "./live-query-store";
import type { Subject } from "./records";

freshDatabase();

const subject = (id: string, name = id) => ({ id, name, grade: 5 }) as Subject;
const NOTHING = ["خالی"];

/** A store over the names of the subjects, with what its listener has seen. */
function nameStore(options: Partial<LiveQueryStoreOptions<string[]>> = {}) {
  const fetch = vi.fn(async (): Promise<string[] | null> => {
    const rows = await db.subjects.toArray();
    return rows.length ? rows.map((row) => row.name) : null;
  });
  const store = createLiveQueryStore<string[]>({
    fetch,
    fallback: NOTHING,
    fingerprint: JSON.stringify,
    errorMessage: "خوانده نشد",
    ...options,
  });
  const seen: unknown[] = [];
  store.subscribe(() => {
    throw new Error("a broken screen");
  });
  store.subscribe(() => {
    const { data, isLoading, error } = store.getSnapshot();
    seen.push(isLoading ? "loading" : (error ?? data));
  });
  onTestFinished(store.release);
  return { store, fetch, seen };
}

const settled = () => new Promise((resolve) => setTimeout(resolve, 60));

test("a committed write shows, one that changes nothing visible does not", async () => {
  await db.subjects.add(subject("1", "ریاضی"));
  const { store, seen } = nameStore();
  const initial = store.getSnapshot();
  expect(initial).toEqual({ data: NOTHING, isLoading: true, error: null });
  await store.hydrate();
  const first = store.getSnapshot();
  await db.subjects.update("1", { color: "#dc2626" });
  await settled();
  expect(store.getSnapshot()).toBe(first);

  await db.transaction("rw", db.subjects, async () => {
    await db.subjects.add(subject("2", "علوم"));
    await db.subjects.add(subject("3", "فارسی"));
  });
  await db.subjects.clear();
  await until(() => expect(seen.at(-1)).toEqual(NOTHING));
  expect(seen[0]).toEqual(["ریاضی"]);
  expect(store.getServerSnapshot()).toBe(initial);
});

test("no screen shows a change before it is stored", async () => {
  await db.subjects.add(subject("1", "ریاضی"));
  const { store, seen } = nameStore();
  await store.hydrate();
  const end = performance.now() + 100;
  const busy = db.transaction("rw", db.subjects, async () => {
    while (performance.now() < end) await db.subjects.get("1");
  });
  await db.subjects.put(subject("1", "علوم"));
  seen.push("stored");
  await busy;
  await until(() => expect(seen).toEqual([["ریاضی"], "stored", ["علوم"]]));
});

test("screens share one query until the last of them has gone", async () => {
  const { store, fetch } = nameStore();
  store.release();
  await Promise.all([store.hydrate(), store.hydrate()]);
  expect(fetch).toHaveBeenCalledOnce();
  store.release();
  expect(store.getSnapshot().isLoading).toBe(false);
  store.release();
  expect(store.getSnapshot()).toBe(store.getServerSnapshot());
  await db.subjects.add(subject("1"));
  await store.refresh();
  await settled();
  expect(fetch).toHaveBeenCalledOnce();
});

test("a quick return finds the old data, a late one starts again", async () => {
  const { store } = nameStore({ keepAliveMs: 80 });
  await store.hydrate();
  store.release();
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(store.getSnapshot().isLoading).toBe(false);
  await store.hydrate();
  await new Promise((resolve) => setTimeout(resolve, 120));
  expect(store.getSnapshot().isLoading).toBe(false);
  store.release();
  await until(() => expect(store.getSnapshot().isLoading).toBe(true));
});

test("a failed read shows its text once, and the next good one clears it, empty or not", async () => {
  let isBroken = true;
  const { store, seen } = nameStore({
    errorMessage: (error) => `نشد: ${(error as Error).message}`,
    fetch: async () => {
      await db.subjects.toArray();
      if (isBroken) throw new Error("disk");
      return null;
    },
  });
  await store.hydrate();
  expect(store.getSnapshot()).toEqual({ data: NOTHING, isLoading: false, error: "نشد: disk" });
  await store.refresh();
  isBroken = false;
  await db.subjects.add(subject("1"));
  await until(() => expect(store.getSnapshot().error).toBeNull());
  isBroken = true;
  await store.refresh();
  isBroken = false;
  await store.refresh();
  expect(seen).toEqual(["نشد: disk", NOTHING, "نشد: disk", NOTHING]);
});

test("without a text for errors, a failed read keeps the data that are shown", async () => {
  const fetch = vi.fn(async () => ["ریاضی"]);
  const { store } = nameStore({ fetch, errorMessage: undefined });
  await store.hydrate();
  fetch.mockRejectedValueOnce(new Error("disk"));
  await store.refresh();
  expect(store.getSnapshot()).toEqual({ data: ["ریاضی"], isLoading: false, error: null });
});

test("a slow old read does not replace the result of a newer one", async () => {
  const answers: ((names: string[]) => void)[] = [];
  const { store } = nameStore({ fetch: () => new Promise((resolve) => answers.push(resolve)) });
  const hydrated = store.hydrate();
  await until(() => expect(answers).toHaveLength(1));
  answers[0]?.(["first"]);
  await hydrated;
  const [slow, quick] = [store.refresh(), store.refresh()];
  answers[2]?.(["new"]);
  await quick;
  answers[1]?.(["old"]);
  await slow;
  expect(store.getSnapshot().data).toEqual(["new"]);
});

test("a closed database is an error, not an endless wait", async () => {
  vi.spyOn(console, "trace").mockReturnValueOnce();
  const { store } = nameStore();
  db.close();
  await store.hydrate();
  expect(store.getSnapshot().error).toBe("خوانده نشد");
});
