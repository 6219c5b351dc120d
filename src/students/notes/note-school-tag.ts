import type { StudentNote } from "@/store/core/records";

/** The tag that shows a general note to the school's principal. */
export const NOTE_TAG_TEXT = {
  label: "برای مدیر مدرسه",
  badge: "برای مدیر",
  on: "مدیر مدرسه، و کارمند دفتری که مدیر اجازه داده، این یادداشت را می‌بیند. یادداشت بی این برچسب خصوصی می‌ماند.",
  off: "تا کلید «یادداشت‌ها»ی این کلاس را در «تنظیمات ← مدرسه» روشن نکنی، مدرسه این یادداشت را هم نمی‌بیند.",
  tag: "برچسب «برای مدیر» بزن",
  untag: "برچسب «برای مدیر» را بردار",
} as const;

export function forPrincipalOf(note: Pick<StudentNote, "type" | "forPrincipal"> | null | undefined): boolean {
  return note?.type === "general" && note.forPrincipal === true;
}
