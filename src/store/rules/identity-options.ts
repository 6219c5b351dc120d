import type { FamilyStatus, ParentsStatus, SpecialNeed } from "@/store/core/records";

interface IdentityOption<Value> {
  value: Value;
  label: string;
  description: string;
}

export const SPECIAL_NEED_OPTIONS: readonly IdentityOption<SpecialNeed>[] = [
  {
    value: "adhd",
    label: "بیش‌فعالی / نقص توجه",
    description: "تمرکز کوتاه‌مدت، بی‌قراری حرکتی یا مشکل در نشستن طولانی",
  },
  {
    value: "autism",
    label: "اختلال طیف اوتیسم",
    description: "چالش در تعامل اجتماعی یا انعطاف‌پذیری رفتاری؛ نیاز به روتین ثابت",
  },
  {
    value: "borderline",
    label: "کندآموز / مرزی",
    description: "سرعت یادگیری پایین‌تر از میانگین کلاس؛ قابل پیشرفت با تکرار بیشتر",
  },
  {
    value: "learningDisability",
    label: "اختلال یادگیری خاص",
    description: "مشکل غیرمنتظره در خواندن، نوشتن یا ریاضی با وجود هوش طبیعی",
  },
  {
    value: "speechLanguage",
    label: "اختلال گفتار و زبان",
    description: "مشکل در تلفظ، روانی گفتار یا درک/بیان زبانی",
  },
  {
    value: "gifted",
    label: "تیزهوش / استعداد برتر",
    description: "یادگیری به‌طور قابل‌توجه سریع‌تر از هم‌سالان؛ نیاز به چالش بیشتر",
  },
  {
    value: "hearingImpairment",
    label: "آسیب شنوایی",
    description: "کاهش شنوایی؛ ممکن است به نشستن نزدیک تخته نیاز داشته باشد",
  },
  {
    value: "visualImpairment",
    label: "آسیب بینایی",
    description: "مشکل بینایی؛ ممکن است به متن بزرگ‌تر نیاز داشته باشد",
  },
  { value: "other", label: "سایر", description: "هر ویژگی خاص دیگر — با توضیح آزاد معلم" },
];

export const FAMILY_STATUS_OPTIONS: readonly IdentityOption<ParentsStatus>[] = [
  { value: "together", label: "زندگی با هر دو والدین", description: "حالت پیش‌فرض — رایج‌ترین حالت" },
  {
    value: "divorced",
    label: "والدین جدا از هم (طلاق)",
    description: "ممکن است نیاز به ارتباط جداگانه با هر والد باشد",
  },
  { value: "fatherDeceased", label: "فوت پدر", description: "سرپرستی توسط مادر یا یکی از بستگان" },
  { value: "motherDeceased", label: "فوت مادر", description: "سرپرستی توسط پدر یا یکی از بستگان" },
  {
    value: "bothDeceased",
    label: "فوت هر دو والدین",
    description: "تحت سرپرستی فرد دیگر — نام سرپرست ثبت می‌شود",
  },
  { value: "other", label: "سایر", description: "شرایط خاص دیگر — توضیح آزاد" },
];

/** A value from a newer version of the application is its own label. */
export function getSpecialNeedLabel(value: string): string {
  return labelOf(SPECIAL_NEED_OPTIONS, value);
}

export function getParentsStatusLabel(value: string): string {
  return labelOf(FAMILY_STATUS_OPTIONS, value);
}

export function joinSpecialNeeds(needs: readonly SpecialNeed[]): string {
  return needs.map(getSpecialNeedLabel).join(" · ");
}

/** The living situation and, where it is somebody else than a parent, who looks after the student. */
export function describeFamilyStatus({ parentsStatus, primaryGuardian }: FamilyStatus): string {
  const label = getParentsStatusLabel(parentsStatus);
  return primaryGuardian ? `${label} · سرپرست: ${primaryGuardian}` : label;
}

function labelOf(options: readonly IdentityOption<string>[], value: string): string {
  return options.find((option) => option.value === value)?.label ?? value;
}
