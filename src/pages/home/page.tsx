import { ActiveClassroomChip } from "@/shell/classroom/active-classroom-chip";
import { useActiveClassroom } from "@/shell/classroom/use-active-classroom";
import { ComingPage } from "@/shell/controls/coming-page";
import { InboxBell } from "@/shell/inbox/inbox-bell";

export default function Page() {
  const { classroom } = useActiveClassroom();
  return (
    <ComingPage
      title="خانه"
      action={
        <>
          {classroom && <ActiveClassroomChip title={classroom.name} />}
          <InboxBell />
        </>
      }
    />
  );
}
