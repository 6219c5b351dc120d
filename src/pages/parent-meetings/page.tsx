import { ParentMeetingsPage } from "@/students/meetings/parent-meetings-page";

export default function Page() {
  return <ParentMeetingsPage />;
}
