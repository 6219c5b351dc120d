import { Check, Copy } from "lucide-react";
import { copyToClipboard } from "@/platform/clipboard";
import { useMoment } from "@/shell/use-moment";
import { Button, type ButtonProps } from "./button";

interface CopyButtonProps extends Pick<ButtonProps, "size" | "variant" | "className"> {
  label: string;
  text: string;
  /** How long the button says that the text was copied, in milliseconds. */
  saysSoFor?: number;
}

export function CopyButton({
  label,
  text,
  saysSoFor = 2500,
  variant = "secondary",
  ...look
}: CopyButtonProps) {
  const [isCopied, setCopied] = useMoment<true>(saysSoFor);

  async function copy() {
    if (await copyToClipboard(text)) setCopied(true);
  }

  return (
    <Button {...look} variant={variant} onClick={() => void copy()}>
      {isCopied ? <Check aria-hidden /> : <Copy aria-hidden />}
      {isCopied ? "کپی شد" : label}
    </Button>
  );
}
