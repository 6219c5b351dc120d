import { ComingPage } from "@/shell/controls/coming-page";

export default function Page() {
  return <ComingPage title="درس‌های امروز" />;
}
