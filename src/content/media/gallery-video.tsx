import { Maximize, Pause, Play, Volume2, VolumeX } from "lucide-react";
import { type PointerEvent, type SyntheticEvent, useEffect, useRef, useState } from "react";
import { cn } from "@/shell/controls/cn";
import { toPersianText } from "@/store/rules/digits";
import { formatMediaTime } from "./format-media-time";
import { MediaButton } from "./media-button";
import { MediaUnavailable } from "./media-unavailable";
import { usePlayback } from "./use-playback";

const FADE_MS = 200;
const SWIPE_PX = 50;
/** The very first picture of a film is often black. */
const FIRST_PICTURE_S = 0.1;

interface GalleryVideoProps {
  src: string;
  /** Whether the viewer shows this film now. Only then, and while it fades, is there a video element. */
  isActive: boolean;
  title: string;
  description: string;
  onBroken: () => void;
}

export function GalleryVideo({ isActive, ...film }: GalleryVideoProps) {
  const [isPresent, setPresent] = useState(isActive);
  if (isActive && !isPresent) setPresent(true);
  useEffect(() => {
    if (isActive || !isPresent) return;
    const timer = setTimeout(() => setPresent(false), FADE_MS);
    return () => clearTimeout(timer);
  }, [isActive, isPresent]);
  return (
    <div
      className={cn(
        "relative size-full transition-opacity duration-200 starting:opacity-0",
        !isActive && "opacity-0",
      )}
    >
      {isPresent && <Film isActive={isActive} {...film} />}
    </div>
  );
}

function Film({ src, isActive, title, description, onBroken }: GalleryVideoProps) {
  const layer = useRef<HTMLDivElement>(null);
  const video = useRef<HTMLVideoElement>(null);
  const pressedAt = useRef<{ x: number; y: number }>(undefined);
  const [isStarted, setStarted] = useState(false);
  const [isMuted, setMuted] = useState(true);
  const [hasControls, setControls] = useState(true);
  const { time, duration, isPlaying, problem, play, events } = usePlayback(onBroken);

  if (!isActive && isStarted) {
    setStarted(false);
    setMuted(true);
  }
  useEffect(() => {
    if (!isActive) video.current?.pause();
  }, [isActive]);

  function tap() {
    if (isStarted) return setControls(!hasControls);
    setStarted(true);
    setMuted(false);
    // The browser only lets a film sound that is no longer muted when the tap asks for it.
    if (video.current) video.current.muted = false;
    play(video.current);
  }

  function release(event: PointerEvent) {
    const from = pressedAt.current;
    pressedAt.current = undefined;
    if (!from || (event.target instanceof Element && event.target.closest("button, input"))) return;
    const [x, y] = [event.clientX - from.x, event.clientY - from.y];
    if (Math.abs(x) <= Math.abs(y) || Math.abs(x) <= SWIPE_PX) return tap();
    video.current?.pause();
    window.dispatchEvent(new KeyboardEvent("keydown", { key: x < 0 ? "ArrowRight" : "ArrowLeft" }));
  }

  function toggleFullscreen() {
    const change = document.fullscreenElement
      ? document.exitFullscreen()
      : layer.current?.requestFullscreen?.();
    change?.catch(() => undefined);
  }

  return (
    <div
      ref={layer}
      className="absolute inset-0 grid touch-none place-items-center bg-black"
      onPointerDown={(event) => {
        event.stopPropagation();
        pressedAt.current = { x: event.clientX, y: event.clientY };
        // A button must keep its click.
        if (event.target === event.currentTarget || event.target === video.current) {
          event.currentTarget.setPointerCapture(event.pointerId);
        }
      }}
      onPointerMove={keep}
      onPointerUp={(event) => {
        event.stopPropagation();
        release(event);
      }}
      onPointerCancel={() => {
        pressedAt.current = undefined;
      }}
    >
      <video
        ref={video}
        src={src}
        playsInline
        preload="auto"
        muted={isMuted}
        className="absolute inset-0 size-full object-contain"
        {...events}
        onLoadedMetadata={(event) => {
          events.onLoadedMetadata(event);
          if (!isStarted) event.currentTarget.currentTime = FIRST_PICTURE_S;
        }}
      />
      {!isStarted && !problem && (
        <span className="pointer-events-none absolute grid size-18 place-items-center rounded-full bg-black/60">
          <Play aria-hidden className="size-8" />
        </span>
      )}
      {!isStarted && description && (
        <p className="pointer-events-none absolute inset-x-0 bottom-0 bg-black/60 px-4 py-3 text-sm">
          {toPersianText(description)}
        </p>
      )}
      {problem && (
        <MediaUnavailable caption={title} problem={problem} className="absolute inset-x-4 top-18" />
      )}
      {isStarted && hasControls && (
        <div className="absolute inset-x-0 bottom-0 grid gap-1 bg-black/60 px-4 pt-3 pb-2">
          <input
            type="range"
            aria-label="زمان"
            aria-valuetext={formatMediaTime(time)}
            min={0}
            max={duration}
            step={0.1}
            value={time}
            // The arrow keys move the film here, not the viewer.
            onKeyDown={keep}
            onChange={({ target }) => {
              if (video.current) video.current.currentTime = Number(target.value);
            }}
            className="h-6 w-full accent-white"
          />
          <div className="flex items-center gap-1">
            <MediaButton
              icon={isPlaying ? Pause : Play}
              label={isPlaying ? "توقف" : "پخش"}
              onClick={() => (isPlaying ? video.current?.pause() : play(video.current))}
            />
            <MediaButton icon={isMuted ? VolumeX : Volume2} label="صدا" onClick={() => setMuted(!isMuted)} />
            <span className="flex-1 text-center text-sm tabular-nums">
              {formatMediaTime(time)} / {formatMediaTime(duration)}
            </span>
            <MediaButton icon={Maximize} label="تمام‌صفحه" onClick={toggleFullscreen} />
          </div>
        </div>
      )}
    </div>
  );
}

function keep(event: SyntheticEvent) {
  event.stopPropagation();
}
