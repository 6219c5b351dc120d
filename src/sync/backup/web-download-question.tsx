import { Button } from "@/shell/controls/button";
import { WEB_DOWNLOAD_NO, WEB_DOWNLOAD_YES } from "./account-data-texts";

interface WebDownloadQuestionProps {
  question: string;
  onAnswer: (hasArrived: boolean) => void;
}

/** A browser doesn't tell whether a downloaded backup was kept, so the teacher does, before anything is deleted. */
export function WebDownloadQuestion({ question, onAnswer }: WebDownloadQuestionProps) {
  return (
    <div className="grid gap-4">
      <p className="wrap-anywhere">{question}</p>
      <div className="grid gap-2.5">
        <Button size="lg" onClick={() => onAnswer(true)}>
          {WEB_DOWNLOAD_YES}
        </Button>
        <Button variant="secondary" size="lg" onClick={() => onAnswer(false)}>
          {WEB_DOWNLOAD_NO}
        </Button>
      </div>
    </div>
  );
}
