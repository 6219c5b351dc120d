import { Plus } from "lucide-react";
import { useState } from "react";
import { Button } from "@/shell/controls/button";
import { PageHeader } from "@/shell/controls/page-header";
import { MeetingHistoryList } from "./meeting-history-list";
import { MeetingSuggestionsBlock } from "./meeting-suggestions-block";
import { ParentMeetingSheet } from "./parent-meeting-sheet";
import { useMeetingSuggestions, useParentMeetings } from "./use-parent-meetings";

/** Whom the teacher should meet, and what was agreed before. */
export function ParentMeetingsPage() {
  const suggestions = useMeetingSuggestions();
  const { removeMeeting, ...history } = useParentMeetings();
  const [isOpen, setOpen] = useState(false);
  return (
    <div className="page">
      <PageHeader
        showBack
        title="جلسات با اولیا"
        action={
          <Button variant="quiet" size="sm" onClick={() => setOpen(true)}>
            <Plus />
            جلسه
          </Button>
        }
      />
      <div className="grid items-start gap-4 lg:grid-cols-2 lg:gap-6">
        <section className="grid gap-2">
          <h2 className="px-1 font-bold text-lg">پیشنهاد جلسه</h2>
          <MeetingSuggestionsBlock {...suggestions} />
        </section>
        <section className="grid gap-2">
          <h2 className="px-1 font-bold text-lg">تاریخچه جلسات</h2>
          <MeetingHistoryList {...history} onDelete={(id) => void removeMeeting(id).catch(() => undefined)} />
        </section>
      </div>
      <ParentMeetingSheet open={isOpen} onClose={() => setOpen(false)} />
    </div>
  );
}
