import { expect, test, vi } from "vitest";
import { deviceService } from "@/shell/server/device-service";
import { freshDatabase } from "@/testing/database";
import { seedClassroom } from "@/testing/seed";
import { until } from "@/testing/until";
import { doBackgroundWork } from "./background-work";

freshDatabase();
deviceService.register = async () => null;

test("once there is a classroom the browser is asked to keep its records", async () => {
  vi.spyOn(navigator.storage, "persisted").mockResolvedValue(false);
  const persist = vi.spyOn(navigator.storage, "persist").mockResolvedValue(true);
  await doBackgroundWork(null);
  expect(persist).not.toHaveBeenCalled();
  await seedClassroom();
  await until(() => expect(persist).toHaveBeenCalledTimes(1));
  vi.restoreAllMocks();
});
