import {
  ArrowDown,
  ArrowUp,
  type LucideIcon,
  Pencil,
  Plus,
  Redo2,
  RotateCcw,
  Trash2,
  Undo2,
} from "lucide-react";
import type { Ref } from "react";
import { Button } from "@/shell/controls/button";
import type { PlanSheet } from "./use-lesson-plan-sheet";

interface PlanToolbarProps {
  sheet: PlanSheet;
  editButton: Ref<HTMLButtonElement>;
  onEdit: () => void;
  onRevert: () => void;
  onDelete: () => void;
}

/** What can be done with the topic that is being read. */
export function PlanToolbar({ sheet, editButton, onEdit, onRevert, onDelete }: PlanToolbarProps) {
  const { siblings, index, deleteVerdict } = sheet;
  return (
    <div className="chip-row -mx-4 items-center gap-0 overscroll-x-contain px-4 py-1">
      <Button ref={editButton} variant="quiet" size="sm" onClick={onEdit} className="me-1 flex-none">
        <Pencil className="size-4" />
        ویرایش این مبحث
      </Button>
      {/* The way back points to the right, as everywhere. */}
      <Tool Icon={Undo2} isMirrored label="واگرد" isEnabled={sheet.canUndo} onClick={sheet.undo} />
      <Tool Icon={Redo2} isMirrored label="بازگردانی" isEnabled={sheet.canRedo} onClick={sheet.redo} />
      <Tool Icon={RotateCcw} label="بازگشت به نسخه‌ی اصلی" isEnabled={sheet.canRevert} onClick={onRevert} />
      <Tool Icon={Plus} label="افزودن مبحث تازه بعد از این" onClick={sheet.addAfterCurrent} />
      <Tool
        Icon={ArrowUp}
        label="جابه‌جایی مبحث به جایگاه قبلی"
        isEnabled={index > 0}
        onClick={() => sheet.moveCurrent(-1)}
      />
      <Tool
        Icon={ArrowDown}
        label="جابه‌جایی مبحث به جایگاه بعدی"
        isEnabled={index < siblings.length - 1}
        onClick={() => sheet.moveCurrent(1)}
      />
      <Tool
        Icon={Trash2}
        label={deleteVerdict?.reason ?? "حذف این مبحث"}
        isEnabled={deleteVerdict?.ok === true}
        onClick={onDelete}
      />
    </div>
  );
}

interface ToolProps {
  Icon: LucideIcon;
  label: string;
  isEnabled?: boolean;
  isMirrored?: boolean;
  onClick: () => void;
}

function Tool({ Icon, label, isEnabled = true, isMirrored, onClick }: ToolProps) {
  return (
    <Button
      variant="ghost"
      size="icon"
      aria-label={label}
      title={label}
      disabled={!isEnabled}
      onClick={onClick}
      className="w-10 flex-none"
    >
      <Icon className={isMirrored ? "transform-[scaleX(-1)]" : undefined} />
    </Button>
  );
}
