import { Download, Share2 } from "lucide-react";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { DownloadProgressRing } from "./download-progress-ring";
import type { ExternalDownloadPhase } from "./use-external-download";

/** What can be done with the file of a player: a stored one is shared, another one is stored. */
export type AudioPlayerAction =
  | { type: "share"; onClick: () => void }
  | {
      type: "download";
      onClick: () => void;
      state: ExternalDownloadPhase;
      progress: number | undefined;
    };

interface FileActionButtonProps {
  action: AudioPlayerAction;
  downloadLabel: string;
  ringSize: number;
}

export function FileActionButton({ action, downloadLabel, ringSize }: FileActionButtonProps) {
  const { label, picture } = faceOf(action, downloadLabel, ringSize);
  return (
    <Button variant="ghost" size="icon" aria-label={label} className="flex-none" onClick={action.onClick}>
      {picture}
    </Button>
  );
}

function faceOf(action: AudioPlayerAction, downloadLabel: string, ringSize: number) {
  if (action.type === "share") return { label: "اشتراک‌گذاری", picture: <Share2 /> };
  const { state, progress } = action;
  if (state !== "downloading" && state !== "paused") return { label: downloadLabel, picture: <Download /> };
  const isPaused = state === "paused";
  return {
    label: isPaused ? "ادامه‌ی دانلود" : "توقف دانلود",
    picture: (
      <span className={cn(isPaused && "opacity-50")}>
        <DownloadProgressRing progress={progress} size={ringSize} />
      </span>
    ),
  };
}
