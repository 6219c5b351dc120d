import { QuestionBankRedirectPage } from "@/content/content-bank/question-bank-redirect-page";

export default function Page() {
  return <QuestionBankRedirectPage />;
}
