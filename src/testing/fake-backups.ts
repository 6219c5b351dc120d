import type { BackupInfo } from "@/sync/backup/backup-answers";
import type { installServer } from "./fake-server";

const KEY = "ab".repeat(32);

/** Gives the pretended server a store of backups, the newest first, which a test may change. */
export function keepBackups(server: ReturnType<typeof installServer>) {
  const store: { backups: BackupInfo[]; containers: Map<string, Uint8Array<ArrayBuffer>>; maxBytes: number } =
    {
      backups: [],
      containers: new Map(),
      maxBytes: 52_428_800,
    };
  let announced: Partial<BackupInfo> = {};
  server.answer("GET /backup/status", () => ({ latest: store.backups[0] ?? null, backups: store.backups }));
  server.answer("POST /backup/upload-url", ({ body }) => {
    announced = body;
    const backupId = `backup-${store.containers.size + 1}`;
    return { uploadUrl: `file?id=${backupId}`, backupId, encryptionKey: KEY, maxBytes: store.maxBytes };
  });
  server.answer("PUT /backup/file", ({ path, body }) => {
    store.containers.set(path.replace("/backup/file?id=", ""), body);
    return {};
  });
  server.answer("POST /backup/commit", ({ body }) => {
    const committedAt = "2026-11-09T04:30:00.000Z";
    const backup: BackupInfo = { sizeBytes: 0, pinned: false, ...announced, ...body, committedAt };
    store.backups.unshift(backup);
    return backup;
  });
  server.answer("POST /backup/download-url", ({ body }) => {
    const backup = body.backupId
      ? store.backups.find(({ backupId }) => backupId === body.backupId)
      : store.backups[0];
    if (!backup) return Response.json({ error: { code: "backup_not_found" } }, { status: 404 });
    return { ...backup, downloadUrl: `file?id=${backup.backupId}`, encryptionKey: KEY };
  });
  server.answer("GET /backup/file", ({ path }) => {
    const container = store.containers.get(path.replace("/backup/file?id=", ""));
    return new Response(container, { status: container ? 200 : 410 });
  });
  return store;
}
