import type { BehaviorKind } from "@/roster/behavior-service";
import { db } from "@/store/core/db";
import type { BehaviorReason, BehaviorReasonLists, ReasonStage } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import { createId } from "@/store/rules/create-id";
import { normalizeStudentName } from "@/store/rules/student-names";
import { isNonEmptyText, isRecord } from "@/store/rules/untrusted";

export const MAX_REASONS = 20;
export const MAX_LABEL_LENGTH = 60;

/** In the order of the picker, each with the name that it announces. */
export const REASON_ICON_NAMES = {
  hand: "دست بالا",
  "heart-handshake": "همیاری",
  "book-check": "کتاب تیک‌خورده",
  sparkles: "درخشش",
  lightbulb: "لامپ",
  smile: "لبخند",
  messages: "گفت‌وگو",
  "trending-up": "پیشرفت",
  star: "ستاره",
  award: "نشان",
  trophy: "جام",
  users: "گروه",
  puzzle: "پازل",
  brush: "قلم‌مو",
  leaf: "برگ",
  backpack: "کوله",
  "book-x": "کتاب ضربدری",
  zap: "آذرخش",
  "message-off": "گفت‌وگوی بسته",
  clock: "ساعت",
  "eye-off": "چشم بسته",
  smartphone: "گوشی",
  ban: "ممنوع",
  flag: "پرچم",
  volume: "صدا",
} as const;

export type ReasonIconKey = keyof typeof REASON_ICON_NAMES;
export const REASON_ICON_KEYS = Object.keys(REASON_ICON_NAMES) as ReasonIconKey[];

export const DEFAULT_ICON: Readonly<Record<BehaviorKind, ReasonIconKey>> = {
  positive: "star",
  negative: "flag",
};

type Row = readonly [id: string, label: string, icon: ReasonIconKey];
const listOf = (...rows: Row[]): BehaviorReason[] => rows.map(([id, label, icon]) => ({ id, label, icon }));

export const DEFAULT_BEHAVIOR_REASONS: Readonly<Record<ReasonStage, BehaviorReasonLists>> = {
  elementary: {
    positive: listOf(
      ["e-p-participation", "مشارکت در کلاس", "hand"],
      ["e-p-helping", "کمک به هم‌کلاسی", "heart-handshake"],
      ["e-p-homework", "انجام تکلیف", "book-check"],
      ["e-p-tidy", "نظم و پاکیزگی", "sparkles"],
      ["e-p-answer", "پاسخ خوب به پرسش", "lightbulb"],
      ["e-p-polite", "رعایت ادب", "smile"],
    ),
    negative: listOf(
      ["e-n-supplies", "نیاوردن وسایل", "backpack"],
      ["e-n-homework", "انجام ندادن تکلیف", "book-x"],
      ["e-n-disorder", "بی‌نظمی در کلاس", "zap"],
      ["e-n-talking", "صحبت بی‌اجازه", "message-off"],
      ["e-n-late", "تأخیر", "clock"],
      ["e-n-distracted", "حواس‌پرتی", "eye-off"],
    ),
  },
  secondary: {
    positive: listOf(
      ["s-p-discussion", "مشارکت در بحث کلاس", "messages"],
      ["s-p-helping", "کمک به هم‌کلاسی", "heart-handshake"],
      ["s-p-homework", "انجام تکلیف", "book-check"],
      ["s-p-answer", "پاسخ خوب به پرسش", "lightbulb"],
      ["s-p-effort", "پشتکار و تلاش", "trending-up"],
      ["s-p-polite", "رعایت ادب", "smile"],
    ),
    negative: listOf(
      ["s-n-supplies", "نیاوردن وسایل", "backpack"],
      ["s-n-homework", "انجام ندادن تکلیف", "book-x"],
      ["s-n-disorder", "بی‌نظمی در کلاس", "zap"],
      ["s-n-phone", "استفاده از گوشی", "smartphone"],
      ["s-n-late", "تأخیر", "clock"],
      ["s-n-talking", "صحبت بی‌اجازه", "message-off"],
    ),
  },
};

/** Letters of an Arabic keyboard and doubled blanks must not make a second reason of the same words. */
export function normalizeReasonLabel(text: string): string {
  return normalizeStudentName(text).slice(0, MAX_LABEL_LENGTH);
}

export function iconOr(icon: unknown, otherwise: string): string {
  return REASON_ICON_KEYS.find((key) => key === icon) ?? otherwise;
}

/** What can be used of a stored list, whatever wrote it. */
export function sanitizeReasonList(value: unknown, kind: BehaviorKind): BehaviorReason[] {
  const reasons: BehaviorReason[] = [];
  for (const item of Array.isArray(value) ? value : []) {
    if (!isRecord(item) || !isNonEmptyText(item.id) || typeof item.label !== "string") continue;
    const reason = {
      id: item.id,
      label: normalizeReasonLabel(item.label),
      icon: iconOr(item.icon, DEFAULT_ICON[kind]),
    };
    const isRepeated = reasons.some(({ id, label }) => id === reason.id || label === reason.label);
    if (!reason.label || isRepeated) continue;
    reasons.push(reason);
    if (reasons.length === MAX_REASONS) break;
  }
  return reasons;
}

/** The teacher's reasons for points. A stage has the built-in ones until its lists are saved for the first time. */
export const behaviorReasonStore = {
  async load(stage: ReasonStage): Promise<BehaviorReasonLists> {
    const stored: unknown = (await repositories.teacher.getCurrent())?.behaviorReasons?.[stage];
    if (!isRecord(stored)) return DEFAULT_BEHAVIOR_REASONS[stage];
    return {
      positive: sanitizeReasonList(stored.positive, "positive"),
      negative: sanitizeReasonList(stored.negative, "negative"),
    };
  },

  save(stage: ReasonStage, { positive, negative }: BehaviorReasonLists): Promise<void> {
    return db.transaction("rw", db.teachers, async () => {
      const teacher = await repositories.teacher.getCurrent();
      if (!teacher) throw new Error("معلم یافت نشد");
      await repositories.teacher.patch({
        behaviorReasons: {
          ...teacher.behaviorReasons,
          [stage]: { positive: [...positive], negative: [...negative] },
        },
      });
    });
  },

  newReasonId: (): string => `t-${createId()}`,
};
