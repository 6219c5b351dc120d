import { ReportsIndexPage } from "@/reports/reports-index-page";

export default function Page() {
  return <ReportsIndexPage />;
}
