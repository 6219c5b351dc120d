import { Backpack, BookOpen, Dices, type LucideIcon, Scissors } from "lucide-react";
import { toPersianDigits, toPersianText } from "@/store/rules/digits";

const MATERIAL_CHIP_LIMIT = 8;

/** The first rule with a word that occurs in the material gives its icon. */
const MATERIAL_ICON_RULES: readonly { icon: LucideIcon; words: readonly string[] }[] = [
  {
    icon: Scissors,
    words: ["قیچی", "چسب", "کاتر", "سوزن", "نخ", "کاغذ", "مقوا", "کارتن", "بطری", "جعبه", "لوله", "بازیافت"],
  },
  {
    icon: Dices,
    words: ["عدد", "تاس", "کارتی", "حساب", "پازل", "ماکت", "فرمان", "فلش", "ماژیک", "مداد", "پاک‌کن"],
  },
  {
    icon: BookOpen,
    words: ["کتاب", "دفتر", "جزوه", "برگه", "قصه", "داستان", "شعر", "مجله"],
  },
];

export const chipClass =
  "inline-flex min-h-8 items-center gap-1.5 rounded-full bg-muted px-3 py-0.5 text-sm [&>.lucide]:size-4";

interface MaterialChipsProps {
  items: readonly string[];
  showAll: boolean;
  /** Called by the chip that stands for those left out. */
  onToggle?: (() => void) | undefined;
}

export function MaterialChips({ items, showAll, onToggle }: MaterialChipsProps) {
  const materials = [...new Set(items.map((item) => item.trim()).filter(Boolean))];
  const shown = showAll ? materials : materials.slice(0, MATERIAL_CHIP_LIMIT);
  const hiddenCount = materials.length - shown.length;
  return (
    <ul className="flex flex-wrap gap-2">
      {shown.map((material) => {
        const Icon = iconOf(material);
        return (
          <li key={material} className={chipClass}>
            <Icon aria-hidden className="text-muted-foreground" />
            {toPersianText(material)}
          </li>
        );
      })}
      {hiddenCount > 0 && onToggle && (
        <li>
          <button
            type="button"
            className={`${chipClass} press touch-area relative font-semibold text-primary-ink`}
            onClick={onToggle}
          >
            و {toPersianDigits(hiddenCount)} مورد دیگر
          </button>
        </li>
      )}
    </ul>
  );
}

function iconOf(material: string): LucideIcon {
  const rule = MATERIAL_ICON_RULES.find(({ words }) => words.some((word) => material.includes(word)));
  return rule?.icon ?? Backpack;
}
