import { createHash, randomBytes } from "node:crypto";
import type { startTestServer } from "./test-server";

type Server = Awaited<ReturnType<typeof startTestServer>>;

export const checksumOf = (container: Uint8Array) => createHash("sha256").update(container).digest("hex");

/** The address that a call has answered, found as the application finds it. */
export const addressOf = (server: Server, relative: string) =>
  new URL(relative, `${server.address}/api/v1/backup/status`).href;

/** Announces a backup with that many students. */
export function announce(server: Server, token: string, sizeBytes: number, students = 40) {
  const body = { sizeBytes, schemaVersion: 23, appVersion: "1.7.10", entityCounts: { students } };
  return server.call("POST", "/backup/upload-url", { token, body });
}

/** The answer to the commit of a whole backup. */
export async function backUp(server: Server, token: string, students = 40, container = randomBytes(100)) {
  const { uploadUrl, backupId } = (await announce(server, token, container.length, students)).answer;
  await fetch(addressOf(server, uploadUrl), { method: "PUT", body: container });
  const body = { backupId, checksum: checksumOf(container) };
  return server.call("POST", "/backup/commit", { token, body });
}
