import { Bell } from "lucide-react";
import { useEffect, useState } from "react";
import { Button } from "@/shell/controls/button";
import { useLaterView } from "@/shell/use-later-view";
import { toPersianDigits } from "@/store/rules/digits";
import { inboxService } from "./inbox-service";
import { useSchoolInbox } from "./school-inbox";

/** The bell of the home page's header, with the number of things that wait for the teacher. */
export function InboxBell() {
  const [messages, setMessages] = useState(inboxService.cached);
  const [opened, setOpened] = useState<"inbox" | "feedback">();
  const school = useSchoolInbox();
  useEffect(() => {
    void inboxService.fetch().then(setMessages);
  }, []);

  const InboxSheet = useLaterView(
    () => import("./inbox-sheet").then((module) => module.InboxSheet),
    opened === "inbox",
  );
  const FeedbackSheet = useLaterView(
    () => import("./feedback-sheet").then((module) => module.FeedbackSheet),
    opened === "feedback",
  );

  const unreadNotices = school.notices.filter((notice) => !notice.read).length;
  const count = inboxService.unreadCount(messages) + unreadNotices + school.offers.length;
  return (
    <>
      <Button
        variant="ghost"
        size="icon"
        aria-label={count ? `پیام‌ها — ${toPersianDigits(count)} خوانده‌نشده` : "پیام‌ها"}
        onClick={() => setOpened("inbox")}
      >
        <Bell />
        {count > 0 && (
          <span className="absolute start-1 top-1.25 min-w-4.5 rounded-full bg-destructive px-1 font-bold text-2xs text-on-destructive leading-4.5">
            {toPersianDigits(count > 9 ? "9+" : count)}
          </span>
        )}
      </Button>
      {InboxSheet && (
        <InboxSheet
          open={opened === "inbox"}
          onClose={() => {
            setOpened(undefined);
            school.markAllRead();
          }}
          messages={messages}
          school={school}
          onRead={(id) => void inboxService.markRead(id).then(setMessages)}
          onWrite={() => setOpened("feedback")}
        />
      )}
      {FeedbackSheet && (
        <FeedbackSheet
          open={opened === "feedback"}
          onClose={() => setOpened(undefined)}
          placeholder="پیامت برای پشتیبانی دورویک معلم…"
        />
      )}
    </>
  );
}
