import { expect, test, vi } from "vitest";
import { freshDatabase } from "@/testing/database";
import { seedClassroom, seedStudents } from "@/testing/seed";
import { openBackupContainer, sealBackupContainer } from "./backup-container";
import { buildBackupPayload } from "./backup-payload";
import { packBackup } from "./pack-backup";

freshDatabase();

const KEY = "0123456789abcdef".repeat(4);

test.each([
  // Only a worker could then compress.
  ["beside the page", "CompressionStream"],
  ["in the page where no worker starts", "Worker"],
] as const)("all records are packed %s", async (_, missing) => {
  await seedStudents(await seedClassroom(), 3);
  vi.stubGlobal(missing, undefined);
  const packed = await packBackup();
  vi.unstubAllGlobals();

  expect(packed.compressed).toBe(true);
  const { bytes } = await sealBackupContainer(packed, KEY);
  const { data } = JSON.parse(await openBackupContainer(bytes, KEY));
  expect(data).toEqual((await buildBackupPayload()).data);
  expect(data.students).toHaveLength(3);
});
