import { Download, MousePointerClick, Share2, WifiOff } from "lucide-react";
import { useState } from "react";
import { Button } from "@/shell/controls/button";
import { ActionError } from "@/shell/controls/field";
import { useWrite } from "@/shell/use-write";
import { toPersianText } from "@/store/rules/digits";
import type { ResolvedMediaSource } from "./cache/media-source";
import { exportInteractiveExam, fetchExam, UNNAMED_EXAM } from "./export-interactive-exam";
import { InteractiveExamSheet } from "./interactive-exam-sheet";
import { shareNamedCopy } from "./share-media";

interface InteractiveExamCardProps {
  assetId: string;
  caption: string;
  source: ResolvedMediaSource | undefined;
  onBroken?: (isLocal: boolean) => void;
}

/** An exam that the class takes on the teacher's screen. */
export function InteractiveExamCard({ assetId, caption, source, onBroken }: InteractiveExamCardProps) {
  const [html, setHtml] = useState<string>();
  const [isOpen, setOpen] = useState(false);
  const [message, setMessage] = useState<string>();
  const opening = useWrite();
  const sharing = useWrite();
  const exporting = useWrite();
  const name = caption || UNNAMED_EXAM;
  const Icon = source ? MousePointerClick : WifiOff;

  async function open(from: ResolvedMediaSource) {
    setMessage(undefined);
    if (html !== undefined) return setOpen(true);
    try {
      setHtml(await fetchExam(from.uri));
      setOpen(true);
    } catch {
      setMessage(from.isLocal ? "فایل آزمون خوانده نشد." : "برای باز کردن این آزمون به اینترنت وصل شو.");
      onBroken?.(from.isLocal);
    }
  }

  async function share() {
    setMessage(undefined);
    setMessage(await shareNamedCopy(assetId, name));
  }

  async function exportFile(from: ResolvedMediaSource) {
    setMessage(undefined);
    if ((await exportInteractiveExam(from.uri, name)) === "error") {
      setMessage("دانلود آزمون انجام نشد. دوباره تلاش کن.");
    }
  }

  return (
    <div className="grid w-104 max-w-full grid-cols-1 gap-3 rounded-md bg-muted p-3.5">
      <div className="flex items-center gap-3">
        <span className="cat-grape grid size-12 flex-none place-items-center rounded-md">
          <Icon aria-hidden className="size-6 text-(--cat-vivid)" />
        </span>
        <div className="min-w-0">
          <p className="wrap-anywhere font-semibold">{toPersianText(name)}</p>
          <p className="text-muted-foreground text-xs">در همین اپ باز می‌شود</p>
        </div>
      </div>
      {message && <ActionError>{message}</ActionError>}
      <div className="flex gap-2">
        <Button
          size="sm"
          className="flex-1"
          disabled={!source}
          busy={opening.isBusy}
          onClick={() => source && opening.run(() => open(source), "")}
        >
          باز کردن آزمون
        </Button>
        <Button
          variant="ghost"
          size="icon"
          aria-label="اشتراک‌گذاری"
          disabled={!source}
          busy={sharing.isBusy}
          onClick={() => sharing.run(share, "")}
        >
          <Share2 />
        </Button>
        <Button
          variant="ghost"
          size="icon"
          aria-label="دانلود"
          disabled={!source}
          busy={exporting.isBusy}
          onClick={() => source && exporting.run(() => exportFile(source), "")}
        >
          <Download />
        </Button>
      </div>
      {html !== undefined && (
        <InteractiveExamSheet html={html} caption={caption} isOpen={isOpen} onClose={() => setOpen(false)} />
      )}
    </div>
  );
}
