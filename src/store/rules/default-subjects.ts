import type { BaseEntity, Branch, Subject } from "@/store/core/records";
import { SECONDARY_BRANCHES } from "./grades";
import { SECONDARY_SUBJECT_STYLE, secondaryCurriculumOf } from "./secondary-curriculum";

export type DefaultSubject = Omit<Subject, Exclude<keyof BaseEntity, "id">>;
type Style = Pick<Subject, "name" | "color" | "icon">;

const PERSIAN = { name: "فارسی", color: "#2563eb", icon: "book-open" };
const MATHS = { name: "ریاضی", color: "#dc2626", icon: "calculator" };
const SCIENCE = { name: "علوم", color: "#16a34a", icon: "flask-conical" };
const QURAN = { name: "قرآن", color: "#0891b2", icon: "book" };
const RELIGION = { name: "هدیه‌های آسمانی", color: "#7c3aed", icon: "star" };
const SOCIAL_STUDIES = { name: "مطالعات اجتماعی", color: "#ea580c", icon: "map" };
const ART = { name: "هنر", color: "#db2777", icon: "palette" };
const SPORT = { name: "ورزش", color: "#65a30d", icon: "dumbbell" };
const RESEARCH = { name: "تفکر و پژوهش", color: "#0f766e", icon: "brain" };
const TECHNOLOGY = { name: "کار و فناوری", color: "#a16207", icon: "wrench" };

const COMMON = [PERSIAN, MATHS, SCIENCE, QURAN, RELIGION];

function elementarySubjects(grade: number): Style[] {
  if (grade <= 2) return [...COMMON, ART, SPORT];
  const middle = [...COMMON, SOCIAL_STUDIES, ART, SPORT];
  return grade === 6 ? [...middle, RESEARCH, TECHNOLOGY] : middle;
}

function secondarySubjects(grade: number, branch?: Branch): Style[] {
  return secondaryCurriculumOf(grade, branch).map(([name]) => ({
    name,
    color: "#2563eb",
    icon: "book-open",
    ...SECONDARY_SUBJECT_STYLE[name],
  }));
}

function toRows(styles: readonly Style[], grade: number, branch?: Branch): DefaultSubject[] {
  return styles.map((style, index) => ({
    id: ["subj", `g${grade}`, branch, index + 1].filter(Boolean).join("_"),
    ...style,
    grade,
    ...(branch && { branch }),
    sortOrder: index + 1,
    isDefault: true,
  }));
}

/** Every subject there is: teachers choose among them and never make their own. Other records and the schools' systems know them by these ids. */
export const DEFAULT_SUBJECTS: readonly DefaultSubject[] = [
  ...[1, 2, 3, 4, 5, 6].flatMap((grade) => toRows(elementarySubjects(grade), grade)),
  ...[7, 8, 9].flatMap((grade) => toRows(secondarySubjects(grade), grade)),
  ...[10, 11, 12].flatMap((grade) =>
    SECONDARY_BRANCHES.flatMap(({ value }) => toRows(secondarySubjects(grade, value), grade, value)),
  ),
];
