import { z } from "zod/mini";

/*
 * What the server tells a device, as far as the application reads it. A schema refuses only what its reader can't
 * bear: whatever can be done without has a value for when it is missing or of another kind.
 */

const text = z.string().check(z.minLength(1));
const numberOrNull = z.catch(z.nullable(z.number()), null);
const textOrNull = z.catch(z.nullable(z.string()), null);
const optionalText = z.catch(z.optional(z.string()), undefined);

export const registration = z.object({ deviceId: text, token: text });

/** The newest version. */
export const appRelease = z.object({
  /** A build number; null when the server has no release. */
  latest: numberOrNull,
  /** The oldest build that still works. */
  minSupported: numberOrNull,
  versionName: textOrNull,
  /** One line for each change. */
  releaseNotes: textOrNull,
  downloadUrl: textOrNull,
});
export type AppRelease = z.infer<typeof appRelease>;

export const sentCode = z.object({
  /** The number as the server writes it. */
  phone: text,
  /** In seconds. */
  resendAfter: z.catch(z.number(), 0),
});
export type SentCode = z.infer<typeof sentCode>;

export const boundPhone = z.object({
  phone: text,
  action: z.catch(z.enum(["bound", "already_bound", "recovered"]), "bound"),
  /** How many old devices were signed out to make room for this one. */
  evictedDevices: z.catch(z.number(), 0),
});
export type BoundPhone = z.infer<typeof boundPhone>;

const accountDevice = z.object({
  id: text,
  label: optionalText,
  platform: z.catch(z.string(), "unknown"),
  isCurrent: z.catch(z.boolean(), false),
  lastSeenAt: optionalText,
});
export type AccountDevice = z.infer<typeof accountDevice>;

export const accountDevices = z.object({
  devices: z.array(accountDevice),
  /** The most that an account may have. */
  limit: z.catch(z.number(), 3),
});

/** What the server would delete together with the account. */
export const deletionPreview = z.object({
  /** Records of the synchronised copy. */
  syncRecords: z.catch(z.number(), 0),
  backups: z.catch(z.number(), 0),
  hasPhone: z.catch(z.boolean(), false),
});
export type DeletionPreview = z.infer<typeof deletionPreview>;

/** For calls of which only the success counts. */
export const accepted = z.transform((): true => true);
