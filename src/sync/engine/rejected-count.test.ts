import { expect, test, vi } from "vitest";
import { db } from "@/store/core/db";
import { freshDatabase } from "@/testing/database";
import { seedClassroom, seedStudents } from "@/testing/seed";
import { until } from "@/testing/until";
import { countRejected, createRejectedCountStore } from "./rejected-count";

freshDatabase();

test("refused rows are counted in every table", async () => {
  const students = await seedStudents(await seedClassroom(), 3);
  await db.students.bulkPut(
    students.map((row, index) => ({ ...row, ...(index && { _syncErr: "invalid_id" }) })),
  );
  expect(await countRejected(db)).toBe(2);
});

test("refused rows are counted after every round, but only while somebody looks", async () => {
  let settleRound = () => {};
  const unsubscribe = vi.fn();
  const count = vi
    .fn<() => Promise<number>>()
    .mockResolvedValue(2)
    .mockResolvedValueOnce(2)
    .mockRejectedValueOnce(new Error("busy"));
  const store = createRejectedCountStore({
    count,
    subscribeRoundSettled(listener) {
      settleRound = listener;
      return unsubscribe;
    },
  });
  expect(count).not.toHaveBeenCalled();
  const hear = vi.fn();
  const stop = store.subscribe(hear);
  await until(() => expect(store.getSnapshot()).toBe(2));
  settleRound();
  await until(() => expect(count).toHaveBeenCalledTimes(2));
  await store.refresh();
  expect(store.getSnapshot()).toBe(2);
  expect(hear).toHaveBeenCalledOnce();
  stop();
  expect(unsubscribe).toHaveBeenCalledOnce();
});
