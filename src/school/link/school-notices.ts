import type { SchoolNotice as InboxNotice } from "@/shell/inbox/school-inbox";
import { now } from "@/store/core/ids";
import { isNonEmptyText } from "@/store/rules/untrusted";
import { createStoredList } from "./stored-list";

export interface SchoolNotice extends InboxNotice {
  at: string;
}

const MAX_NOTICES = 30;

const stored = createStoredList(
  () => "dorvik-m4b-school-notices",
  (value): value is Record<string, unknown> & SchoolNotice => isNonEmptyText(value.id),
);

/** What schools have changed, for the teacher's inbox, the newest first. */
export const schoolNotices = {
  list: stored.list,
  subscribe: stored.subscribe,

  add(title: string, body: string): void {
    const at = now();
    const id = `sn-${Date.parse(at)}-${Math.random().toString(36).slice(2, 8)}`;
    stored.write([{ id, at, title, body, read: false }, ...stored.list()].slice(0, MAX_NOTICES));
  },

  markAllRead(): void {
    if (schoolNotices.unread()) stored.write(stored.list().map((notice) => ({ ...notice, read: true })));
  },

  unread(): number {
    return stored.list().filter(({ read }) => !read).length;
  },
};
