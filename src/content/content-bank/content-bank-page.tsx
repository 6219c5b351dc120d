import { BookOpen, FileImage, FileQuestionMark } from "lucide-react";
import { cn } from "@/shell/controls/cn";
import { ListRow } from "@/shell/controls/list-row";
import { PageHeader } from "@/shell/controls/page-header";

const PARTS = [
  {
    address: "/lesson-bank",
    icon: BookOpen,
    tint: "cat-ocean",
    title: "طرح درس‌ها",
    description: "مرور طرح درس همه‌ی مباحث پایه، حتی خارج از نوبت تدریس",
  },
  {
    address: "/content-bank/worksheets",
    icon: FileImage,
    tint: "cat-lagoon",
    title: "کاربرگ‌ها",
    description: "همه‌ی کاربرگ‌های موجود، دسته‌بندی‌شده بر اساس درس و فصل",
  },
  {
    address: "/content-bank/browse",
    icon: FileQuestionMark,
    tint: "cat-sky",
    title: "سوالات فصل",
    description: "بانک سوالات آزمون به تفکیک درس و فصل",
  },
] as const;

/** The ways to what the curriculum offers. */
export function ContentBankPage() {
  return (
    <div className="page">
      <PageHeader title="بانک محتوا" showBack />
      <ul className="card rows max-w-3xl [--rule-start:80px]">
        {PARTS.map(({ address, icon: Icon, tint, title, description }) => (
          <ListRow
            key={address}
            href={address}
            mark={
              <span className={cn("grid size-12 flex-none place-items-center rounded-md", tint)}>
                <Icon aria-hidden className="size-6 text-(--cat-vivid)" />
              </span>
            }
            title={title}
            detail={description}
            className="py-3.5"
          />
        ))}
      </ul>
    </div>
  );
}
