import type { ReactNode } from "react";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";

interface MediaLayerProps {
  isOpen: boolean;
  label: string;
  onClose: () => void;
  children: ReactNode;
}

/** The whole screen for a picture or a film. It may lie over a sheet; Escape and the back button close only this layer. */
export function MediaLayer({ isOpen, label, onClose, children }: MediaLayerProps) {
  return (
    <ResponsiveSheet
      open={isOpen}
      onClose={onClose}
      label={label}
      variant="fullscreen"
      frameClassName="fixed! inset-0! h-auto! max-h-none! max-w-none! rounded-none! bg-black!"
      bodyClassName="relative overflow-hidden p-0 text-white"
    >
      {children}
    </ResponsiveSheet>
  );
}
