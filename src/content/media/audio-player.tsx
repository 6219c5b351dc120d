import { Pause, Play } from "lucide-react";
import { type MouseEvent, useRef, useState } from "react";
import { Button } from "@/shell/controls/button";
import { toPersianText } from "@/store/rules/digits";
import { type AudioPlayerAction, FileActionButton } from "./file-action-button";
import { formatMediaTime } from "./format-media-time";
import { MediaUnavailable } from "./media-unavailable";
import { usePlayback } from "./use-playback";

const LAST_BAR = 31;
const BAR_HEIGHTS = Array.from(
  { length: LAST_BAR + 1 },
  (_, place) => 0.25 + 0.75 * Math.abs(Math.sin(0.7 * place) * Math.cos(0.35 * place)),
);

interface AudioPlayerProps {
  src: string;
  title?: string;
  action?: AudioPlayerAction;
  onPlay?: () => void;
  onBroken?: () => void;
}

export function AudioPlayer({ src: newest, title, action, onPlay, onBroken }: AudioPlayerProps) {
  const audio = useRef<HTMLAudioElement>(null);
  const { time, duration, isPlaying, problem, play, events } = usePlayback(onBroken);
  // A copy that has just been stored doesn't interrupt what the class is listening to.
  const [src, setSrc] = useState(newest);
  if (src !== newest && (problem || (!isPlaying && time === 0))) setSrc(newest);

  const played = duration ? time / duration : 0;
  function seek({ currentTarget, clientX }: MouseEvent) {
    const { right, width } = currentTarget.getBoundingClientRect();
    const part = Math.min(1, Math.max(0, (right - clientX) / width));
    if (audio.current && duration) audio.current.currentTime = part * duration;
  }

  return (
    <div className="grid min-w-0 grid-cols-1 gap-2">
      <div className="flex items-center gap-3 rounded-md bg-muted p-3">
        <audio
          ref={audio}
          src={src}
          preload="metadata"
          {...events}
          onPlay={() => {
            events.onPlay();
            onPlay?.();
          }}
        />
        <Button
          size="icon"
          aria-label={isPlaying ? "توقف" : "پخش"}
          className="flex-none"
          onClick={() => (isPlaying ? audio.current?.pause() : play(audio.current))}
        >
          {isPlaying ? <Pause /> : <Play />}
        </Button>
        <div className="grid min-w-0 flex-1 gap-1">
          {title && <p className="truncate font-semibold text-sm">{toPersianText(title)}</p>}
          {/* biome-ignore lint/a11y/noStaticElementInteractions: the keyboard has the slider beside it. */}
          {/* biome-ignore lint/a11y/useKeyWithClickEvents: the keyboard has the slider beside it. */}
          <div
            dir="ltr"
            data-slot="waveform"
            className="relative flex h-8 items-center gap-px"
            onClick={seek}
          >
            {BAR_HEIGHTS.map((height, place) => (
              <span
                key={height}
                data-lit={(LAST_BAR - place) / LAST_BAR <= played || undefined}
                className="flex-1 rounded-full bg-muted-foreground/30 data-lit:bg-primary-ink"
                style={{ height: `${height * 100}%` }}
              />
            ))}
            <input
              type="range"
              dir="rtl"
              aria-label="زمان"
              aria-valuetext={formatMediaTime(time)}
              min={0}
              max={duration || 1}
              step={1}
              value={time}
              onChange={({ target }) => {
                if (audio.current && duration) audio.current.currentTime = Number(target.value);
              }}
              className="sr-only"
            />
          </div>
          <p className="flex justify-between text-2xs text-muted-foreground tabular-nums">
            <span>{formatMediaTime(time)}</span>
            <span>{formatMediaTime(duration)}</span>
          </p>
        </div>
        {action && (
          <FileActionButton action={action} downloadLabel="دانلود برای استفاده آفلاین" ringSize={22} />
        )}
      </div>
      {problem && <MediaUnavailable caption={title ?? ""} problem={problem} kind="audio" />}
    </div>
  );
}
