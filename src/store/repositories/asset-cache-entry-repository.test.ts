import { expect, test } from "vitest";
import { freshDatabase } from "@/testing/database";
import { repositories } from "./repositories";

freshDatabase();
const { assetCacheEntry } = repositories;

test("one row follows the local copy of a file", async () => {
  const input = { hash: "h1", assetId: "a1", type: "pdf", totalBytes: 9, scheduling: "lazy" } as const;
  const { id } = await assetCacheEntry.create(input);
  expect(await assetCacheEntry.getByHash("h1")).toMatchObject({
    status: "pending",
    bytesDownloaded: 0,
    lastError: null,
  });
  await expect(assetCacheEntry.create(input)).rejects.toThrow();

  await assetCacheEntry.update({ id, status: "error", lastError: "قطع شد", bytesDownloaded: 4 });
  await assetCacheEntry.update({ id, status: undefined, bytesDownloaded: 5 });
  expect(await assetCacheEntry.getByStatus("error")).toMatchObject([
    { lastError: "قطع شد", bytesDownloaded: 5, version: 3 },
  ]);
  expect(await assetCacheEntry.update({ id, lastError: null })).toMatchObject({
    lastError: null,
    status: "error",
  });

  await assetCacheEntry.delete(id);
  expect(await assetCacheEntry.getByHash("h1")).toBeNull();
  await expect(assetCacheEntry.update({ id })).rejects.toThrow(`AssetCacheEntry با id=${id} پیدا نشد`);
});
