import { ArrowDown, ArrowUp, Check, Pencil, Plus, RotateCcw, Trash2, X } from "lucide-react";
import { type ReactNode, useState } from "react";
import type { BehaviorKind } from "@/roster/behavior-service";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { ActionError } from "@/shell/controls/field";
import { Input } from "@/shell/controls/input";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { useWrite } from "@/shell/use-write";
import type { BehaviorReason, BehaviorReasonLists, ReasonStage } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import { BehaviorKindToggle } from "./behavior-kind-toggle";
import {
  DEFAULT_BEHAVIOR_REASONS,
  DEFAULT_ICON,
  iconOr,
  MAX_LABEL_LENGTH,
  MAX_REASONS,
  normalizeReasonLabel,
} from "./behavior-reasons";
import { ReasonIcon, ReasonIconPicker } from "./reason-icon";

interface BehaviorReasonEditorProps {
  open: boolean;
  onClose: () => void;
  stage: ReasonStage;
  lists: BehaviorReasonLists;
  initialKind: BehaviorKind;
  /** Opens with the form for a new reason. */
  startAdding: boolean;
  newId: () => string;
  /** Rejects when the lists could not be stored. */
  onSave: (lists: BehaviorReasonLists) => Promise<void>;
}

/** Changes the ready reasons for points. Every step is stored at once; points already given keep their words. */
export function BehaviorReasonEditor({ open, onClose, ...rest }: BehaviorReasonEditorProps) {
  return (
    <ResponsiveSheet open={open} onClose={onClose} title="دلیل‌های رفتار">
      <Editor {...rest} />
    </ResponsiveSheet>
  );
}

interface Draft {
  label: string;
  icon: string;
}

type EditorProps = Omit<BehaviorReasonEditorProps, "open" | "onClose">;

function Editor({ stage, lists, initialKind, startAdding, newId, onSave }: EditorProps) {
  const [kind, setKind] = useState(initialKind);
  const [editingId, setEditingId] = useState<string>();
  const [isAdding, setAdding] = useState(startAdding);
  const [newDraft, setNewDraft] = useState<Draft>(emptyDraft(initialKind));
  const [isResetAsked, setResetAsked] = useState(false);
  const { error, run, clearError } = useWrite();
  const reasons = lists[kind];

  /** Gives whether the step was taken. Nothing to store means that it was refused. */
  function save(next: BehaviorReasonLists | undefined): Promise<boolean> {
    return run(
      () => (next ? onSave(next) : Promise.reject()),
      () => (next ? "ذخیره نشد — دوباره امتحان کن." : "این دلیل خالی است یا در فهرست هست."),
    );
  }

  const withReasons = (next: BehaviorReason[]): BehaviorReasonLists => ({ ...lists, [kind]: next });
  const isTaken = (label: string, by?: string) =>
    reasons.some((reason) => reason.id !== by && normalizeReasonLabel(reason.label) === label);

  async function add() {
    const label = normalizeReasonLabel(newDraft.label);
    const isRefused = !label || isTaken(label) || reasons.length >= MAX_REASONS;
    const reason = { id: newId(), label, icon: iconOr(newDraft.icon, DEFAULT_ICON[kind]) };
    if (await save(isRefused ? undefined : withReasons([...reasons, reason]))) setNewDraft(emptyDraft(kind));
  }

  async function change(id: string, draft: Draft) {
    const label = normalizeReasonLabel(draft.label);
    const stored = reasons.find((reason) => reason.id === id);
    const isRefused = !stored || !label || isTaken(label, id);
    const next = reasons.map((reason) =>
      reason.id === id ? { ...reason, label, icon: iconOr(draft.icon, reason.icon) } : reason,
    );
    if (await save(isRefused ? undefined : withReasons(next))) setEditingId(undefined);
  }

  function move(from: number, to: number) {
    const next = [...reasons];
    const [moved] = next.splice(from, 1);
    if (moved) next.splice(to, 0, moved);
    void save(withReasons(next));
  }

  return (
    <div className="grid grid-cols-1 gap-3">
      <p className="text-muted-foreground text-sm">
        فهرست {stage === "secondary" ? "متوسطه" : "ابتدایی"}. ویرایش یا حذف، ثبت‌های قبلی را عوض نمی‌کند.
      </p>
      <BehaviorKindToggle
        kind={kind}
        onChange={(next) => {
          if (next === kind) return;
          setKind(next);
          setEditingId(undefined);
          setNewDraft(emptyDraft(next));
          clearError();
        }}
      />
      {error && <ActionError>{error}</ActionError>}
      {reasons.length === 0 ? (
        <p className="py-2 text-muted-foreground">فهرست خالی است. یک دلیل بیفزا.</p>
      ) : (
        <ul className="rows [--rule-start:0px]">
          {reasons.map((reason, place) => (
            <li key={reason.id} className="py-1">
              {reason.id === editingId ? (
                <ReasonEditRow
                  reason={reason}
                  onSave={(draft) => change(reason.id, draft)}
                  onCancel={() => setEditingId(undefined)}
                  onDelete={() => {
                    setEditingId(undefined);
                    void save(withReasons(reasons.filter(({ id }) => id !== reason.id)));
                  }}
                />
              ) : (
                <div className="flex items-center gap-1">
                  <button
                    type="button"
                    aria-label={`ویرایش: ${reason.label}`}
                    onClick={() => {
                      setEditingId(reason.id);
                      clearError();
                    }}
                    className="press flex min-h-12 min-w-0 flex-1 items-center gap-3 text-start font-semibold"
                  >
                    <ReasonBadge kind={kind} icon={reason.icon} />
                    <span className="wrap-anywhere">{reason.label}</span>
                    <Pencil aria-hidden className="size-4 text-muted-foreground" />
                  </button>
                  <Button
                    variant="ghost"
                    size="icon"
                    aria-label={`بالاتر: ${reason.label}`}
                    disabled={place === 0}
                    onClick={() => move(place, place - 1)}
                  >
                    <ArrowUp />
                  </Button>
                  <Button
                    variant="ghost"
                    size="icon"
                    aria-label={`پایین‌تر: ${reason.label}`}
                    disabled={place === reasons.length - 1}
                    onClick={() => move(place, place + 1)}
                  >
                    <ArrowDown />
                  </Button>
                </div>
              )}
            </li>
          ))}
        </ul>
      )}
      {isAdding ? (
        <div className="grid gap-2 rounded-lg bg-muted p-3">
          <div className="flex gap-2">
            <DraftField
              label="دلیل تازه"
              placeholder={kind === "positive" ? "مثلاً: کمک در کتابخانه" : "مثلاً: خوردن خوراکی سر کلاس"}
              draft={newDraft}
              onChange={setNewDraft}
              onEnter={add}
            />
            <Button variant="ghost" size="icon" aria-label="بستن فرم افزودن" onClick={() => setAdding(false)}>
              <X />
            </Button>
          </div>
          <ReasonIconPicker value={newDraft.icon} onChange={(icon) => setNewDraft({ ...newDraft, icon })} />
          {reasons.length >= MAX_REASONS && (
            <p className="text-muted-foreground text-sm">
              فهرست حداکثر {toPersianDigits(MAX_REASONS)} دلیل دارد؛ اول یکی را حذف کن.
            </p>
          )}
          <Button disabled={reasons.length >= MAX_REASONS} onClick={add}>
            <Plus />
            افزودن به انتهای فهرست
          </Button>
        </div>
      ) : (
        <Button variant="quiet" onClick={() => setAdding(true)}>
          <Plus />
          افزودن دلیل
        </Button>
      )}
      {isResetAsked ? (
        <div className="flex flex-wrap items-center gap-2 text-sm">
          <p className="min-w-40 flex-1">هر دو فهرست این مقطع به پیش‌فرض برگردد؟</p>
          <Button
            variant="destructive"
            size="sm"
            onClick={() => {
              setResetAsked(false);
              void save(DEFAULT_BEHAVIOR_REASONS[stage]);
            }}
          >
            برگردد
          </Button>
          <Button variant="secondary" size="sm" onClick={() => setResetAsked(false)}>
            نه
          </Button>
        </div>
      ) : (
        <Button variant="ghost" size="sm" className="justify-self-start" onClick={() => setResetAsked(true)}>
          <RotateCcw className="size-4" />
          بازگشت به فهرست پیش‌فرض
        </Button>
      )}
    </div>
  );
}

interface ReasonEditRowProps {
  reason: BehaviorReason;
  onSave: (draft: Draft) => void;
  onCancel: () => void;
  onDelete: () => void;
}

function ReasonEditRow({ reason, onSave, onCancel, onDelete }: ReasonEditRowProps) {
  const [draft, setDraft] = useState<Draft>(reason);
  const [isDeleteAsked, setDeleteAsked] = useState(false);
  return (
    <div ref={showWhole} className="my-1 grid scroll-my-4 gap-2 rounded-lg bg-muted p-3">
      <DraftField label="متن دلیل" draft={draft} onChange={setDraft} onEnter={() => onSave(draft)} />
      <ReasonIconPicker value={draft.icon} onChange={(icon) => setDraft({ ...draft, icon })} />
      <div className="flex gap-2">
        <Button className="flex-1" onClick={() => onSave(draft)}>
          <Check />
          ذخیره
        </Button>
        <Button variant="outline" onClick={onCancel}>
          انصراف
        </Button>
        {isDeleteAsked ? (
          // Another button than the one that asked: the second of two quick taps answers nothing.
          <Button key="answer" variant="destructive" onClick={onDelete}>
            حذف شود
          </Button>
        ) : (
          <Button
            variant="destructive"
            className="px-3"
            aria-label={`حذف: ${reason.label}`}
            onClick={() => setDeleteAsked(true)}
          >
            <Trash2 />
          </Button>
        )}
      </div>
    </div>
  );
}

/** The focus alone would leave the buttons under the edge of the sheet. */
function showWhole(row: HTMLElement | null) {
  row?.scrollIntoView({ block: "nearest" });
}

interface DraftFieldProps {
  label: string;
  placeholder?: string;
  draft: Draft;
  onChange: (draft: Draft) => void;
  onEnter: () => void;
}

function DraftField({ label, placeholder, draft, onChange, onEnter }: DraftFieldProps) {
  return (
    <Input
      autoFocus
      aria-label={label}
      placeholder={placeholder}
      maxLength={MAX_LABEL_LENGTH}
      value={draft.label}
      onChange={(event) => onChange({ ...draft, label: event.target.value })}
      onKeyDown={(event) => {
        if (event.key === "Enter" && !event.nativeEvent.isComposing) onEnter();
      }}
    />
  );
}

function ReasonBadge({ kind, icon }: { kind: BehaviorKind; icon: string }): ReactNode {
  return (
    <span
      className={cn(
        "grid size-9 flex-none place-items-center rounded-full",
        kind === "positive"
          ? "bg-success-tint text-success-foreground"
          : "bg-destructive-tint text-destructive-foreground",
      )}
    >
      <ReasonIcon icon={icon} />
    </span>
  );
}

function emptyDraft(kind: BehaviorKind): Draft {
  return { label: "", icon: DEFAULT_ICON[kind] };
}
