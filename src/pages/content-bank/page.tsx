import { ContentBankPage } from "@/content/content-bank/content-bank-page";

export default function Page() {
  return <ContentBankPage />;
}
