import { NewYearPage } from "@/setup/new-year/new-year-page";

export default function Page() {
  return <NewYearPage />;
}
