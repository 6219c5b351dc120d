import { WorksheetsPage } from "@/content/content-bank/worksheets-page";

export default function Page() {
  return <WorksheetsPage />;
}
