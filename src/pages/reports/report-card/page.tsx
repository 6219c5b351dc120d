import { ReportCardPage } from "@/reports/report-card/report-card-page";

export default function Page() {
  return <ReportCardPage />;
}
