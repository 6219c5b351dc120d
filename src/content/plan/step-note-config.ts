import {
  BookOpen,
  CircleAlert,
  ClipboardCheck,
  Heart,
  Lightbulb,
  type LucideIcon,
  PackageCheck,
  ShieldAlert,
  Shuffle,
  StickyNote,
  Timer,
  Users,
} from "lucide-react";
import { STEP_NOTE_LABEL } from "@/content/model/plan-labels";
import type { StepNoteType } from "@/store/core/records";

interface StepNoteLook {
  label: string;
  icon: LucideIcon;
  iconClass: string;
}

function look(type: StepNoteType, icon: LucideIcon, iconClass: string): StepNoteLook {
  return { label: STEP_NOTE_LABEL[type], icon, iconClass };
}

export const STEP_NOTE_CONFIG: Record<StepNoteType, StepNoteLook> = {
  safety: look("safety", ShieldAlert, "text-destructive-foreground"),
  planB: look("planB", Shuffle, "text-(--cat-sun-vivid)"),
  differentiation: look("differentiation", Users, "text-(--cat-ocean-vivid)"),
  praise: look("praise", Heart, "text-(--cat-blossom-vivid)"),
  pause: look("pause", Timer, "text-(--cat-sky-vivid)"),
  rationale: look("rationale", Lightbulb, "text-(--cat-grape-vivid)"),
  misconception: look("misconception", CircleAlert, "text-(--cat-ember-vivid)"),
  assessment: look("assessment", ClipboardCheck, "text-(--cat-mint-vivid)"),
  preparation: look("preparation", PackageCheck, "text-(--cat-ocean-vivid)"),
  sessionNote: look("sessionNote", StickyNote, "text-muted-foreground"),
  background: look("background", BookOpen, "text-(--cat-lagoon-vivid)"),
};

/** Undefined for a type that only a later version of the application knows. */
export function stepNoteLook(type: string): StepNoteLook | undefined {
  return Object.entries(STEP_NOTE_CONFIG).find(([known]) => known === type)?.[1];
}
