import { toPersianDigits } from "@/store/rules/digits";

/** The count is drawn lighter: between two Persian figures the dot would read as a zero. */
export function ChapterTitle({ name, count }: { name: string; count: number }) {
  return (
    <>
      {name}
      <span className="font-normal text-muted-foreground text-sm">
        {" · "}
        {toPersianDigits(count)} مبحث
      </span>
    </>
  );
}
