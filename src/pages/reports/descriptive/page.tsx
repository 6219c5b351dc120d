import { DescriptiveReportPage } from "@/reports/descriptive/descriptive-report-page";

export default function Page() {
  return <DescriptiveReportPage />;
}
