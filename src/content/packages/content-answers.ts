import { z } from "zod/mini";
import type { ContentManifest, DownloadTicket } from "@/content/model/content-files";

/* What the server says about lesson plans. Whatever can be done without has a value for when it is missing. */

const text = z.string().check(z.minLength(1));
const count = z.catch(z.number(), 0);

const file = z.object({ url: text, checksum: text });

export const manifest: z.ZodMiniType<ContentManifest> = z.object({
  packages: z.array(
    z.object({ section: z.number(), version: z.number(), topicCount: count, sizeBytes: count }),
  ),
  index: z.catch(z.optional(file), undefined),
  currentSection: z.catch(z.optional(z.number()), undefined),
});

export const ticket: z.ZodMiniType<DownloadTicket> = z.extend(file, { version: z.number() });
