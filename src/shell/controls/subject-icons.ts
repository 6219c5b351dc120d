import {
  Book,
  BookOpen,
  Brain,
  Calculator,
  Dumbbell,
  FlaskConical,
  type LucideIcon,
  Map as MapIcon,
  Palette,
  Star,
  Wrench,
} from "lucide-react";

/** The icons that a subject's `icon` may name. */
export const subjectIcons: Readonly<Record<string, LucideIcon | undefined>> = {
  calculator: Calculator,
  "book-open": BookOpen,
  "flask-conical": FlaskConical,
  book: Book,
  star: Star,
  palette: Palette,
  dumbbell: Dumbbell,
  map: MapIcon,
  brain: Brain,
  wrench: Wrench,
};
