import { ClipboardCheck, HandHeart, type LucideIcon, StickyNote, ThumbsUp } from "lucide-react";
import { Link } from "wouter";
import { linkTo } from "@/shell/addresses";
import { SectionHeading } from "@/shell/controls/section-heading";

interface QuickActionsProps {
  archived: boolean;
  onAttendance: () => void;
  onBehavior: () => void;
  onStudentNote: () => void;
}

/** The daily records, each one tap away. */
export function QuickActions({ archived, onAttendance, onBehavior, onStudentNote }: QuickActionsProps) {
  if (archived) {
    return (
      <p className="text-muted-foreground">
        «این کلاس بایگانی است و فقط‌خواندنی؛ برای کار امروز به کلاس جاری برو.»
      </p>
    );
  }
  return (
    <div className="grid gap-3">
      <section className="grid gap-2">
        <SectionHeading>ثبت سریع</SectionHeading>
        <div className="tiles card">
          <Tile Icon={ClipboardCheck} lines={["حضور", "غیاب"]} onPress={onAttendance} />
          <Tile Icon={ThumbsUp} lines={["ثبت", "رفتار"]} onPress={onBehavior} />
          <Tile Icon={StickyNote} lines={["یادداشت", "دانش‌آموز"]} onPress={onStudentNote} />
        </div>
      </section>
      <section className="grid gap-2">
        <SectionHeading>مرور و برنامه‌ریزی</SectionHeading>
        <div className="tiles card">
          <Link href={linkTo("/parent-meetings")}>
            <TileContent Icon={HandHeart} lines={["جلسات", "اولیا"]} />
          </Link>
        </div>
      </section>
    </div>
  );
}

interface TileContentProps {
  Icon: LucideIcon;
  lines: readonly [string, string];
}

function Tile({ onPress, ...content }: TileContentProps & { onPress: () => void }) {
  return (
    <button type="button" aria-haspopup="dialog" onClick={onPress}>
      <TileContent {...content} />
    </button>
  );
}

function TileContent({ Icon, lines }: TileContentProps) {
  return (
    <>
      <Icon aria-hidden />
      <span>
        {lines[0]} <br />
        {lines[1]}
      </span>
    </>
  );
}
