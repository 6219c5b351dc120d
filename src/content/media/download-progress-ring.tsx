import { Spinner } from "@/shell/controls/button";
import { toPersianDigits } from "@/store/rules/digits";

const STROKE = 2.5;

interface DownloadProgressRingProps {
  /** Between 0 and 1; undefined while the size of the file isn't known. */
  progress: number | undefined;
  size?: number;
}

export function DownloadProgressRing({ progress, size = 28 }: DownloadProgressRingProps) {
  const radius = (size - STROKE) / 2;
  const circle = { cx: size / 2, cy: size / 2, r: radius, fill: "none", stroke: "currentColor" };
  const part = Math.min(1, Math.max(0, progress ?? 0));
  return (
    <span className="relative grid flex-none place-items-center" style={{ width: size, height: size }}>
      <svg aria-hidden="true" width={size} height={size} className="absolute inset-0 -rotate-90">
        <circle {...circle} strokeWidth={STROKE} opacity={0.2} />
        {progress !== undefined && (
          <circle
            {...circle}
            strokeWidth={STROKE}
            strokeLinecap="round"
            pathLength={1}
            strokeDasharray={`${part} 1`}
            className="transition-[stroke-dasharray] duration-150"
          />
        )}
      </svg>
      {progress === undefined ? (
        <span style={{ width: size / 2 }}>
          <Spinner className="size-full" />
        </span>
      ) : (
        // Room for three digits; the ring itself says the same.
        <span className="font-bold leading-none" style={{ fontSize: size / 3 }}>
          {toPersianDigits(Math.round(part * 100))}
        </span>
      )}
    </span>
  );
}
