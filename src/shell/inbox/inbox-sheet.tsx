import { Headphones, Inbox, Megaphone } from "lucide-react";
import { useState } from "react";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { EmptyState } from "@/shell/controls/empty-state";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import type { InboxMessage } from "./inbox-answer";
import { inboxService } from "./inbox-service";
import type { SchoolInbox, SchoolInboxState } from "./school-inbox";

interface InboxSheetProps {
  open: boolean;
  onClose: () => void;
  messages: readonly InboxMessage[];
  school: SchoolInboxState & Pick<SchoolInbox, "OfferCards">;
  /** With one message's id, or for all of them. */
  onRead: (id?: string) => void;
  onWrite: () => void;
}

export function InboxSheet({ open, onClose, messages, school, onRead, onWrite }: InboxSheetProps) {
  const hasSchoolNews = school.offers.length > 0 || school.notices.length > 0;
  return (
    <ResponsiveSheet open={open} onClose={onClose} title="پیام‌ها" bodyClassName="grid content-start gap-3">
      <Button variant="quiet" onClick={onWrite}>
        <Headphones />
        پیام به پشتیبانی
      </Button>
      {hasSchoolNews && <school.OfferCards />}
      {school.notices.slice(0, 5).map((notice) => (
        <div key={notice.id} className={entryClass(!notice.read)}>
          <p className="font-semibold">{notice.title}</p>
          <p className="whitespace-pre-line text-muted-foreground text-sm">{notice.body}</p>
        </div>
      ))}
      {!hasSchoolNews && messages.length === 0 && <EmptyState icon={Inbox} title="هنوز پیامی نداری" />}
      {inboxService.unreadCount(messages) > 0 && (
        <Button variant="ghost" size="sm" className="justify-self-end" onClick={() => onRead()}>
          همه را خوانده‌شده کن
        </Button>
      )}
      {messages.map((message) => (
        <MessageEntry key={message.id} message={message} onRead={() => onRead(message.id)} />
      ))}
    </ResponsiveSheet>
  );
}

function entryClass(isNew: boolean) {
  return cn("rounded-md border px-4 py-3 wrap-anywhere", isNew ? "border-primary-ink" : "border-line");
}

function MessageEntry({ message, onRead }: { message: InboxMessage; onRead: () => void }) {
  const [isUnfolded, setUnfolded] = useState(false);
  const isNew = !message.readAt;
  const Icon = message.isSupportReply ? Headphones : Megaphone;
  return (
    <button
      type="button"
      aria-expanded={isUnfolded}
      onClick={() => {
        setUnfolded(!isUnfolded);
        if (isNew) onRead();
      }}
      className={cn(entryClass(isNew), "flex gap-3 text-start active:bg-muted")}
    >
      <span
        className={cn(
          "avatar-chip",
          message.severity === "warning"
            ? "bg-warning-tint text-warning-foreground"
            : "bg-info-tint text-info-foreground",
        )}
      >
        <Icon />
      </span>
      <span className="grid min-w-0 flex-1 gap-1">
        <span className="flex items-start gap-2 font-semibold">
          <span className="flex-1">{message.title}</span>
          {isNew && (
            <span role="img" aria-label="خوانده‌نشده" className="mt-2.5 size-2 rounded-full bg-primary-ink" />
          )}
        </span>
        <span
          className={cn("whitespace-pre-line text-muted-foreground text-sm", isUnfolded || "line-clamp-2")}
        >
          {message.body}
        </span>
        {message.isSupportReply && (
          <span className="text-primary-ink text-xs">پاسخ پشتیبانی به بازخوردت</span>
        )}
      </span>
    </button>
  );
}
