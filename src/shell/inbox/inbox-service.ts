import { browserStorage } from "@/platform/storage";
import { SHORT_TIMEOUT } from "@/shell/server/backend-errors";
import { backendRequest } from "@/shell/server/backend-request";
import { deviceService } from "@/shell/server/device-service";
import { now } from "@/store/core/ids";
import { hasWords } from "./has-words";
import type { InboxMessage } from "./inbox-answer";

const CACHE_KEY = "app_inbox_cache_v1";

/** The server's messages to the teacher, with the last known list for the time without a network. No operation ever rejects. */
export const inboxService = {
  cached(): InboxMessage[] {
    const list = browserStorage.readJson(CACHE_KEY);
    return Array.isArray(list) ? list.filter(hasWords) : [];
  },

  async fetch(): Promise<InboxMessage[]> {
    const token = await deviceService.getToken();
    if (!token) return inboxService.cached();
    try {
      const messages = await backendRequest({
        method: "GET",
        path: "/messages",
        token,
        timeoutMs: SHORT_TIMEOUT,
        answer: () => import("./inbox-answer").then((answers) => answers.inboxMessages),
      });
      browserStorage.writeJson(CACHE_KEY, messages);
      return messages;
    } catch {
      return inboxService.cached();
    }
  },

  /** One message, or all of them. The server hears of it later, if it can be reached. */
  async markRead(id?: string): Promise<InboxMessage[]> {
    const readAt = now();
    const messages = inboxService
      .cached()
      .map((message) =>
        message.readAt || (id !== undefined && message.id !== id) ? message : { ...message, readAt },
      );
    browserStorage.writeJson(CACHE_KEY, messages);
    void tellServer(id);
    return messages;
  },

  unreadCount(messages: readonly InboxMessage[]): number {
    return messages.filter((message) => !message.readAt).length;
  },
};

async function tellServer(id: string | undefined): Promise<void> {
  const token = await deviceService.getToken();
  if (!token) return;
  const call = { method: "POST", path: "/messages/read", token, timeoutMs: SHORT_TIMEOUT } as const;
  await backendRequest({ ...call, body: { id } }).catch(() => undefined);
}
