import { MessageSquare } from "lucide-react";
import { useState } from "react";
import { ListRow } from "@/shell/controls/list-row";
import { SettingsSection } from "@/shell/controls/settings-section";
import { useLaterView } from "@/shell/use-later-view";

export { FeedbackSection as Section };

function FeedbackSection() {
  const [isOpen, setOpen] = useState(false);
  const FeedbackSheet = useLaterView(
    () => import("@/shell/inbox/feedback-sheet").then((module) => module.FeedbackSheet),
    isOpen,
  );
  return (
    <SettingsSection title="بازخورد" bare>
      <ul className="card rows">
        <ListRow
          mark={<MessageSquare aria-hidden className="text-primary-ink" />}
          title="گزارش مشکل یا پیشنهاد"
          onClick={() => setOpen(true)}
        />
      </ul>
      {FeedbackSheet && <FeedbackSheet open={isOpen} onClose={() => setOpen(false)} />}
    </SettingsSection>
  );
}
