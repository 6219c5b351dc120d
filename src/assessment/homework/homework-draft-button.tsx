import { Sparkles } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import type { HomeworkPromptInput } from "@/ai/prompts/homework";
import { Button } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import { toPersianDigits } from "@/store/rules/digits";
import { draftErrorText, type HomeworkDraft, homeworkDraftGenerator } from "./homework-draft-generator";

interface HomeworkDraftButtonProps {
  input: HomeworkPromptInput;
  onDraft: (draft: HomeworkDraft) => void;
}

/** Has a homework written for one topic and level. With a `key` for both, a draft that comes too late for them is dropped. */
export function HomeworkDraftButton({ input, onDraft }: HomeworkDraftButtonProps) {
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useState<string>();
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);

  async function write() {
    setBusy(true);
    setError(undefined);
    const result = await homeworkDraftGenerator.generateHomework(input);
    if (!isShown.current) return;
    setBusy(false);
    if (result.ok) onDraft(result.data);
    else setError(draftErrorText(result.error));
  }

  return (
    <div className="grid grid-cols-1 gap-1.5">
      <Button variant="quiet" busy={isBusy} onClick={write}>
        <Sparkles aria-hidden />
        <span className="min-w-0 truncate">
          {isBusy ? "در حال تولید تکلیف..." : toPersianDigits(input.topic)}
        </span>
      </Button>
      {error && <ActionError>{error}</ActionError>}
    </div>
  );
}
