import { afterEach, expect, test, vi } from "vitest";
import { getServerSyncStatus, getSyncStatus, patchSyncStatus, subscribeSyncStatus } from "./sync-status";

afterEach(() => patchSyncStatus(getServerSyncStatus()));

test("only a real change makes a new record and tells the screens", () => {
  const hear = vi.fn();
  const before = getSyncStatus();
  const stop = subscribeSyncStatus(hear);
  patchSyncStatus({ phase: before.phase, queued: 0 });
  expect(hear).not.toHaveBeenCalled();
  expect(getSyncStatus()).toBe(before);

  patchSyncStatus({ queued: 3 });
  expect(hear).toHaveBeenCalledOnce();
  expect(getSyncStatus()).toMatchObject({ phase: "off", queued: 3 });

  stop();
  patchSyncStatus({ queued: 4 });
  expect(hear).toHaveBeenCalledOnce();
});

test("a listener that fails does not silence the next one", () => {
  const hear = vi.fn();
  const stops = [
    subscribeSyncStatus(() => {
      throw new Error("broken screen");
    }),
    subscribeSyncStatus(hear),
  ];
  patchSyncStatus({ initialUpload: { sent: 1, total: 2 } });
  patchSyncStatus({ initialUpload: { sent: 1, total: 2 } });
  expect(hear).toHaveBeenCalledTimes(2);
  for (const stop of stops) stop();
});
