import { BehaviorReportPage } from "@/reports/behavior/behavior-report-page";

export default function Page() {
  return <BehaviorReportPage />;
}
