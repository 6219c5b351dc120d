import { SECTION_MONTH_NAMES } from "@/content/model/academic-section-name";
import { blankDraft, type LessonPlanDraft, normalizeDraft } from "@/content/model/lesson-plan-draft";
import { DIFFICULTY_LABEL } from "@/content/model/plan-labels";
import { type DraftIssue, validateDraft } from "@/content/model/validate-draft";
import type { DefaultSubject } from "@/store/rules/default-subjects";
import {
  type Block,
  isSameLabel,
  type Known,
  keyOf,
  labelsOf,
  linesOf,
  oneOf,
  type Refuse,
  readEntries,
  readFields,
  splitAt,
  wholeNumber,
} from "./plan-lines";
import { PLAN_SECTIONS } from "./plan-sections";

export interface TextFile {
  name: string;
  text: string;
}

/** Something wrong with a line, or something that could be better. */
export interface Remark {
  file: string;
  line: number;
  message: string;
}

interface TopicText {
  id: string;
  idLine: number;
  /** A topic without any plan is in the syllabus only. */
  hasPlan: boolean;
  draft: LessonPlanDraft;
}

interface FileHead {
  subjectId: string;
  section: number;
}

/** The topics of one subject in one month, in the order of teaching. */
export interface PlanFile extends FileHead {
  name: string;
  topics: TopicText[];
  mistakes: Remark[];
  warnings: Remark[];
}

/** Reads on after a mistake, so that all come out at once. */
export function readPlanFile({ name, text }: TextFile, subjects: readonly DefaultSubject[]): PlanFile {
  const mistakes: Remark[] = [];
  const warnings: Remark[] = [];
  const remarkIn =
    (remarks: Remark[]): Refuse =>
    (line, message) =>
      remarks.push({ file: name, line: line.number, message });
  const refuse = remarkIn(mistakes);

  const lines = linesOf(text);
  const unreadable = lines.find((line) => line.text.includes("\ufffd"));
  if (unreadable) {
    refuse(unreadable, "expected a text in UTF-8");
    return { name, subjectId: "", section: 1, topics: [], mistakes, warnings };
  }

  const { before, blocks } = splitAt("#", lines);
  const start = { number: 1, text: "" };
  const fields = fileFields(subjects);
  const head = readFields(before, fields, start, refuse).values;
  const { subjectId = "", section = 1 } = head;
  if (blocks.length === 0) refuse(start, 'expected at least one topic: "# …"');
  const topics = blocks.map((block) => readTopic(block, section, refuse, remarkIn(warnings)));
  mistakes.sort((a, b) => a.line - b.line);
  return { name, subjectId, section, topics, mistakes, warnings };
}

function readTopic({ head, lines }: Block, section: number, refuse: Refuse, warn: Refuse): TopicText {
  let isSound = true;
  const refuseTopic: Refuse = (line, message) => {
    isSound = false;
    refuse(line, message);
  };
  const { before, blocks } = splitAt("##", lines);
  const entries = blocks.map((block) => ({
    line: block.head,
    label: block.head.text,
    text: "",
    lines: block.lines,
  }));
  const fields = readFields(before, TOPIC_FIELDS, head, refuseTopic);
  const plan = readEntries(entries, PLAN_SECTIONS, head, refuseTopic);

  const { id = "", ...place } = fields.values;
  const { questionLines = [], ...content } = plan.values;
  const empty = { ...blankDraft(), teachingSteps: [], examSampleQuestions: [] };
  const draft = normalizeDraft({ ...empty, ...place, ...content, topic: head.text, section });

  const { errors, warnings } = validateDraft(draft);
  const lineOf = ({ field, question = -1 }: DraftIssue) =>
    questionLines[question] ?? plan.lineOf.get(field) ?? fields.lineOf.get(field) ?? head;
  for (const issue of errors) refuseTopic(lineOf(issue), issue.message);
  const hasPlan = blocks.length > 0;
  // What a mistake has left out would be missed here once more.
  if (hasPlan && isSound) for (const issue of warnings) warn(lineOf(issue), issue.message);
  return { id, idLine: (fields.lineOf.get("id") ?? head).number, hasPlan, draft };
}

function fileFields(subjects: readonly DefaultSubject[]): Known<FileHead>[] {
  return [
    valueField({
      label: "درس",
      expected: oneOf(subjects.map(({ name }) => name)),
      isRequired: true,
      parse(text) {
        const subject = subjects.find(({ name }) => isSameLabel(name, text));
        return subject && { subjectId: subject.id };
      },
    }),
    valueField({
      label: "بخش",
      expected: oneOf(Object.values(SECTION_MONTH_NAMES)),
      isRequired: true,
      parse(text) {
        const month = Object.entries(SECTION_MONTH_NAMES).find(([, name]) => isSameLabel(name, text));
        return month && { section: Number(month[0]) };
      },
    }),
  ];
}

const DIFFICULTIES = ["easy", "medium", "hard"] as const;

const TOPIC_FIELDS: readonly Known<LessonPlanDraft & { id: string }>[] = [
  valueField({
    label: "شناسه",
    expected: 'up to 40 Latin letters, digits, "-", "_" and "."',
    isRequired: true,
    parse: (text) => (/^[\w.-]{1,40}$/.test(text) ? { id: text } : undefined),
  }),
  valueField({
    label: "فصل",
    expected: "a number",
    isRequired: true,
    parse(text) {
      const chapterNumber = wholeNumber(text);
      return chapterNumber === undefined ? undefined : { chapterNumber };
    },
  }),
  valueField({
    label: "صفحه",
    expected: '"۱۰" or "۱۰ تا ۱۳"',
    isRequired: true,
    parse(text) {
      const [first = "", last = first, ...more] = text.split(/\s+تا\s+/);
      const [pageStart, pageEnd] = [wholeNumber(first), wholeNumber(last)];
      if (pageStart !== undefined && pageEnd !== undefined && more.length === 0)
        return { pageStart, pageEnd };
    },
  }),
  valueField({
    label: "زمان",
    expected: "minutes from ۱ on",
    parse(text) {
      const estimatedTime = wholeNumber(text);
      return estimatedTime ? { estimatedTime } : undefined;
    },
  }),
  valueField({
    label: "دشواری",
    expected: labelsOf(DIFFICULTY_LABEL, DIFFICULTIES),
    parse(text) {
      const difficulty = keyOf(DIFFICULTY_LABEL, DIFFICULTIES, text);
      return difficulty && { difficulty };
    },
  }),
  valueField({
    label: "آخرین جلسه‌ی فصل",
    expected: oneOf(["بله", "خیر"]),
    parse: (text) => (["بله", "خیر"].includes(text) ? { isChapterEnd: text === "بله" } : undefined),
  }),
  valueField({
    label: "مناسبت",
    expected: "the name of an occasion",
    parse: (text) => (text ? { isCalendarBound: true, calendarNote: text } : undefined),
  }),
];

interface ValueField<Values> {
  label: string;
  expected: string;
  isRequired?: boolean;
  /** Undefined for what isn't expected. */
  parse(text: string): Partial<Values> | undefined;
}

function valueField<Values>({ label, expected, isRequired, parse }: ValueField<Values>): Known<Values> {
  return {
    label,
    isRequired,
    read({ line, text }, refuse) {
      const values = parse(text);
      if (!values) refuse(line, `"${text}" can't be read as "${label}", expected ${expected}`);
      return values ?? {};
    },
  };
}
