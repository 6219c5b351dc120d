import {
  Award,
  Backpack,
  Ban,
  BookCheck,
  BookX,
  Brush,
  Clock,
  EyeOff,
  Flag,
  Hand,
  HeartHandshake,
  Leaf,
  Lightbulb,
  type LucideIcon,
  MessageSquareOff,
  MessagesSquare,
  Puzzle,
  Smartphone,
  Smile,
  Sparkles,
  Star,
  TrendingUp,
  Trophy,
  Users,
  Volume2,
  Zap,
} from "lucide-react";
import { useId } from "react";
import { cn } from "@/shell/controls/cn";
import { REASON_ICON_KEYS, REASON_ICON_NAMES, type ReasonIconKey } from "./behavior-reasons";

export const REASON_ICONS: Readonly<Record<ReasonIconKey, LucideIcon>> = {
  hand: Hand,
  "heart-handshake": HeartHandshake,
  "book-check": BookCheck,
  sparkles: Sparkles,
  lightbulb: Lightbulb,
  smile: Smile,
  messages: MessagesSquare,
  "trending-up": TrendingUp,
  star: Star,
  award: Award,
  trophy: Trophy,
  users: Users,
  puzzle: Puzzle,
  brush: Brush,
  leaf: Leaf,
  backpack: Backpack,
  "book-x": BookX,
  zap: Zap,
  "message-off": MessageSquareOff,
  clock: Clock,
  "eye-off": EyeOff,
  smartphone: Smartphone,
  ban: Ban,
  flag: Flag,
  volume: Volume2,
};

export function ReasonIcon({ icon, size = 18 }: { icon: string; size?: number }) {
  const key = REASON_ICON_KEYS.find((each) => each === icon) ?? "star";
  const Icon = REASON_ICONS[key];
  return <Icon aria-hidden size={size} />;
}

interface ReasonIconPickerProps {
  value: string;
  onChange: (icon: ReasonIconKey) => void;
}

export function ReasonIconPicker({ value, onChange }: ReasonIconPickerProps) {
  const name = useId();
  return (
    <div role="radiogroup" aria-label="نماد دلیل" className="grid grid-cols-7 gap-1">
      {REASON_ICON_KEYS.map((key) => (
        <label
          key={key}
          className={cn(
            "press relative grid min-h-11 place-items-center rounded-sm text-muted-foreground",
            key === value && "bg-accent text-accent-foreground ring-2 ring-primary-ink ring-inset",
          )}
        >
          <input
            type="radio"
            name={name}
            aria-label={`نماد ${REASON_ICON_NAMES[key]}`}
            checked={key === value}
            onChange={() => onChange(key)}
            className="cover-radio"
          />
          <ReasonIcon icon={key} size={20} />
        </label>
      ))}
    </div>
  );
}
