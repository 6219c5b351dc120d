import {
  Archive,
  ClipboardCheck,
  ClipboardList,
  HandHeart,
  ListChecks,
  type LucideIcon,
  MessageSquare,
  NotebookPen,
  Send,
  StickyNote,
  ThumbsUp,
} from "lucide-react";
import type { ReactNode } from "react";
import { Link } from "wouter";
import { type Address, linkTo } from "@/shell/addresses";
import { cn } from "@/shell/controls/cn";
import { SectionHeading } from "@/shell/controls/section-heading";

interface QuickActionsProps {
  archived?: boolean;
  onAttendance: () => void;
  onBehavior: () => void;
  onHomework: () => void;
  onStudentNote: () => void;
  onTeaching: () => void;
  onParentMessage: () => void;
}

/** The daily records, each one tap away. */
export function QuickActions({
  archived = false,
  onAttendance,
  onBehavior,
  onHomework,
  onStudentNote,
  onTeaching,
  onParentMessage,
}: QuickActionsProps) {
  if (archived) {
    return (
      <p className="text-muted-foreground">
        «این کلاس بایگانی است و فقط‌خواندنی؛ برای کار امروز به کلاس جاری برو.»
      </p>
    );
  }
  return (
    <>
      <TileGroup title="ثبت سریع" className="morning-tiles">
        <ActionTile icon={ClipboardCheck} lines={["حضور", "غیاب"]} onPress={onAttendance} />
        <ActionTile icon={ThumbsUp} lines={["ثبت", "رفتار"]} onPress={onBehavior} />
        <ActionTile icon={NotebookPen} lines={["ثبت", "تکلیف"]} onPress={onHomework} />
        <LinkTile icon={MessageSquare} lines={["پرسش", "کلاسی"]} to="/classroom-question" />
        <LinkTile icon={ClipboardList} lines={["فعالیت و", "ارزشیابی"]} to="/exam/new" />
        <ActionTile icon={StickyNote} lines={["یادداشت", "دانش‌آموز"]} onPress={onStudentNote} />
      </TileGroup>
      <TileGroup title="مرور و برنامه‌ریزی">
        <ActionTile icon={ListChecks} lines={["مدیریت", "تدریس‌ها"]} onPress={onTeaching} />
        <LinkTile icon={Archive} lines={["بانک", "محتوا"]} to="/content-bank" />
        <ActionTile icon={Send} lines={["پیام", "والدین"]} onPress={onParentMessage} />
        <LinkTile icon={HandHeart} lines={["جلسات", "اولیا"]} to="/parent-meetings" />
      </TileGroup>
    </>
  );
}

interface TileGroupProps {
  title: string;
  className?: string;
  children: ReactNode;
}

function TileGroup({ title, className, children }: TileGroupProps) {
  return (
    <section className="@container grid gap-2">
      <SectionHeading>{title}</SectionHeading>
      <div className={cn("tiles card", className)}>{children}</div>
    </section>
  );
}

interface TileProps {
  icon: LucideIcon;
  /** Broken where a narrow tile has no room for both. */
  lines: readonly [string, string];
}

function ActionTile({ onPress, ...tile }: TileProps & { onPress: () => void }) {
  return (
    <button type="button" aria-haspopup="dialog" onClick={onPress}>
      <TileContent {...tile} />
    </button>
  );
}

function LinkTile({ to, ...tile }: TileProps & { to: Address }) {
  return (
    <Link href={linkTo(to)}>
      <TileContent {...tile} />
    </Link>
  );
}

function TileContent({ icon: Icon, lines }: TileProps) {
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
