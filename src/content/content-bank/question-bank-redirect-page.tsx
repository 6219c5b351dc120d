import { Redirect } from "wouter";
import { linkTo } from "@/shell/addresses";

/** An earlier address of the content bank. */
export function QuestionBankRedirectPage() {
  return (
    <>
      <p className="py-12 text-center text-muted-foreground">در حال انتقال...</p>
      <Redirect replace to={linkTo("/content-bank")} />
    </>
  );
}
