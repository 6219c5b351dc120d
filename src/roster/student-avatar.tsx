import { cn } from "@/shell/controls/cn";
import { toPersianDigits } from "@/store/rules/digits";

const TONES = ["cat-ocean", "cat-grape", "cat-sky", "cat-mint", "cat-sun", "cat-blossom"];

const SIZES = { sm: "size-7 rounded-sm text-2xs", md: "", lg: "size-14 rounded-lg text-xl" };

interface StudentAvatarProps {
  size?: keyof typeof SIZES;
  /** The student's place in the list at hand, counted from 1. */
  displayNumber: string;
}

/** The numbered chip before a student's name. The same number always has the same colour. */
export function StudentAvatar({ size = "md", displayNumber = "" }: StudentAvatarProps) {
  return (
    <span aria-hidden className={cn("avatar-chip", SIZES[size], toneOf(displayNumber))}>
      {toPersianDigits(displayNumber)}
    </span>
  );
}

function toneOf(text: string): string | undefined {
  const number = Number.parseInt(text, 10);
  const place = Number.isNaN(number) ? sumOfCodes(text) : Math.abs(number);
  return TONES[place % TONES.length];
}

function sumOfCodes(text: string): number {
  return Array.from({ length: text.length }, (_, index) => text.charCodeAt(index)).reduce((a, b) => a + b, 0);
}
