import { Plus } from "lucide-react";
import { useState } from "react";
import { Button } from "@/shell/controls/button";
import { PageHeader } from "@/shell/controls/page-header";
import { SectionHeading } from "@/shell/controls/section-heading";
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
      <div className="page-columns lg:grid-cols-2">
        <section className="grid gap-2">
          <SectionHeading>پیشنهاد جلسه</SectionHeading>
          <MeetingSuggestionsBlock {...suggestions} />
        </section>
        {/* The suggestions above would push it down a moment later. */}
        {!suggestions.isLoading && (
          <section className="grid gap-2">
            <SectionHeading>تاریخچه جلسات</SectionHeading>
            <MeetingHistoryList
              {...history}
              onDelete={(id) => void removeMeeting(id).catch(() => undefined)}
            />
          </section>
        )}
      </div>
      <ParentMeetingSheet open={isOpen} onClose={() => setOpen(false)} />
    </div>
  );
}
