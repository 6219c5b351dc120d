import { type SyntheticEvent, useState } from "react";
import type { MediaProblem } from "./media-unavailable";

type MediaEvent = SyntheticEvent<HTMLMediaElement>;

/** What a sound or a film is doing. `events` go to its element. */
export function usePlayback(onBroken?: () => void) {
  const [time, setTime] = useState(0);
  const [duration, setDuration] = useState(0);
  const [isPlaying, setPlaying] = useState(false);
  const [problem, setProblem] = useState<MediaProblem>();

  function fail(reason: MediaProblem) {
    setProblem(reason);
    setPlaying(false);
    onBroken?.();
  }

  return {
    time,
    duration,
    isPlaying,
    problem,
    play(element: HTMLMediaElement | null) {
      element?.play().catch((error: unknown) => {
        if (error instanceof Error && error.name === "NotSupportedError") fail("playback");
      });
    },
    events: {
      onLoadStart() {
        setProblem(undefined);
        setTime(0);
      },
      onLoadedMetadata({ currentTarget }: MediaEvent) {
        setDuration(Number.isFinite(currentTarget.duration) ? currentTarget.duration : 0);
      },
      onTimeUpdate: ({ currentTarget }: MediaEvent) => setTime(currentTarget.currentTime),
      onPlay() {
        setPlaying(true);
        setProblem(undefined);
      },
      onPause: () => setPlaying(false),
      onEnded: () => setPlaying(false),
      onError: ({ currentTarget }: MediaEvent) => fail(problemOf(currentTarget.error)),
    },
  };
}

/** Whether the file itself is at fault, or only the way to it. */
function problemOf(error: MediaError | null): MediaProblem {
  const isFile =
    error?.code === MediaError.MEDIA_ERR_DECODE || error?.code === MediaError.MEDIA_ERR_SRC_NOT_SUPPORTED;
  return isFile ? "playback" : "unavailable";
}
