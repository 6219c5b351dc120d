import { z } from "zod/mini";

/* What the server says about backups. Whatever can be done without has a value for when it is missing. */

const text = z.string().check(z.minLength(1));
const optionalText = z.catch(z.optional(z.string()), undefined);

const backupInfo = z.object({
  backupId: text,
  sizeBytes: z.catch(z.number(), 0),
  checksum: optionalText,
  schemaVersion: z.catch(z.optional(z.number()), undefined),
  appVersion: optionalText,
  /** How many rows of each kind it holds, as the device said that made it. */
  entityCounts: z.catch(z.optional(z.record(z.string(), z.catch(z.number(), 0))), undefined),
  createdAt: optionalText,
  committedAt: optionalText,
  /** An earlier one that the server keeps because it is much fuller than the latest. */
  pinned: z.catch(z.boolean(), false),
});
export type BackupInfo = z.infer<typeof backupInfo>;

export const backupStatus = z.object({
  latest: z.catch(z.nullable(backupInfo), null),
  /** The newest first. */
  backups: z.array(backupInfo),
});
export type BackupStatus = z.infer<typeof backupStatus>;

export const uploadTicket = z.object({
  /** May be relative to the address of the call. */
  uploadUrl: text,
  backupId: text,
  encryptionKey: text,
  maxBytes: z.catch(z.optional(z.number()), undefined),
});

/** Of the one backup that a call was about: what is done counts, whatever the server says of it. */
export const handledBackup = z.extend(backupInfo, { backupId: z.catch(z.string(), "") });

export const downloadTicket = z.extend(handledBackup, { downloadUrl: text, encryptionKey: text });
