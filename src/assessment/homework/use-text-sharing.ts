import { useState } from "react";
import { copyToClipboard } from "@/platform/clipboard";
import { shareText } from "@/platform/share";
import { useMoment } from "@/shell/use-moment";

const NOTICE_MS = 2500;

type ShareResult = "shared" | "copied" | "failed";

/** Without a share sheet the text is copied. A sheet that she has closed again has sent nothing. */
async function shareHomeworkText(text: string): Promise<ShareResult> {
  const outcome = await shareText(text);
  if (outcome === "unavailable") return copyHomeworkText(text);
  return outcome === "cancelled" ? "failed" : "shared";
}

async function copyHomeworkText(text: string): Promise<ShareResult> {
  return (await copyToClipboard(text)) ? "copied" : "failed";
}

/** Sends a text on its way to the parents, and tells for a moment what has become of it. */
export function useTextSharing(text: string) {
  const [isSharing, setSharing] = useState(false);
  const [result, setResult] = useMoment<ShareResult>(NOTICE_MS);

  return {
    isSharing,
    hasCopied: result === "copied",
    hasFailed: result === "failed",
    async share() {
      setSharing(true);
      setResult(undefined);
      setResult(await shareHomeworkText(text));
      setSharing(false);
    },
    async copy() {
      setResult(undefined);
      setResult(await copyHomeworkText(text));
    },
  };
}
