import { Check, Copy } from "lucide-react";
import { useEffect, useState } from "react";
import { copyToClipboard } from "@/platform/clipboard";
import { Button, type ButtonProps } from "@/shell/controls/button";

interface CopyButtonProps extends Pick<ButtonProps, "size" | "className"> {
  label: string;
  text: string;
  /** How long the button says that the text was copied, in milliseconds. */
  saysSoFor?: number;
}

export function CopyButton({ label, text, saysSoFor = 2500, ...look }: CopyButtonProps) {
  const [copies, setCopies] = useState(0);
  useEffect(() => {
    if (!copies) return;
    const timer = setTimeout(() => setCopies(0), saysSoFor);
    return () => clearTimeout(timer);
  }, [copies, saysSoFor]);

  async function copy() {
    if (await copyToClipboard(text)) setCopies((count) => count + 1);
  }

  return (
    <Button {...look} variant="secondary" onClick={() => void copy()}>
      {copies ? <Check aria-hidden /> : <Copy aria-hidden />}
      {copies ? "کپی شد" : label}
    </Button>
  );
}
