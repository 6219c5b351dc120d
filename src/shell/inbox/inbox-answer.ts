import { z } from "zod/mini";
import { isRecord } from "@/store/rules/untrusted";
import { hasWords } from "./has-words";

const inboxMessage = z.object({
  id: z.string(),
  title: z.string(),
  body: z.string(),
  severity: z.catch(z.enum(["warning", "info"]), "info"),
  /** An answer to the teacher's own feedback. */
  isSupportReply: z.catch(z.boolean(), false),
  readAt: z.catch(z.nullable(z.string()), null),
});
export type InboxMessage = z.infer<typeof inboxMessage>;

/** An answer without a list is an empty inbox, and one broken message hides no other. */
export const inboxMessages = z.pipe(
  z.transform((answer) =>
    isRecord(answer) && Array.isArray(answer.messages) ? answer.messages.filter(hasWords) : [],
  ),
  z.array(inboxMessage),
);
