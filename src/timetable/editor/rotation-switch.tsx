import { type ReactNode, type RefObject, useId } from "react";

interface RotationSwitchProps {
  ref: RefObject<HTMLButtonElement | null>;
  isRotating: boolean;
  onChange: (isRotating: boolean) => void;
  /** A further line under the explanation. */
  children?: ReactNode;
}

/** The teacher's word on whether odd and even weeks differ. The whole card is the switch. */
export function RotationSwitch({ ref, isRotating, onChange, children }: RotationSwitchProps) {
  const titleId = useId();
  return (
    <label className="card flex cursor-pointer items-center gap-3 px-4 py-3 active:bg-muted">
      <span className="grid min-w-0 flex-1 text-muted-foreground text-xs">
        <span id={titleId} className="font-semibold text-base text-foreground">
          برنامه‌ی من هفته‌درمیان است
        </span>
        <span>هفته‌ی فرد و هفته‌ی زوج هر کدام برنامه‌ی خودشان را دارند.</span>
        {children && <span>{children}</span>}
      </span>
      <button
        ref={ref}
        type="button"
        role="switch"
        aria-checked={isRotating}
        aria-labelledby={titleId}
        onClick={() => onChange(!isRotating)}
        className="switch"
      />
    </label>
  );
}
