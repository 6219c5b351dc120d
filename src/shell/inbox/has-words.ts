import { isRecord } from "@/store/rules/untrusted";
import type { InboxMessage } from "./inbox-answer";

/** Whether a message can be shown. It may come from the server, or from a storage that an older build has filled. */
export function hasWords(value: unknown): value is InboxMessage {
  return isRecord(value) && [value.id, value.title, value.body].every((text) => typeof text === "string");
}
