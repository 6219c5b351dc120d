import type { LessonPlanDraft } from "@/content/model/lesson-plan-draft";
import { emptyMedia } from "@/content/model/media-refs";
import {
  EXAM_QUESTION_TYPES,
  EXAM_TYPE_LABEL,
  HOMEWORK_LABEL,
  HOMEWORK_LEVELS,
  MEDIA_BUCKET_LABEL,
  MEDIA_BUCKETS,
  STEP_NOTE_LABEL,
  stepNoteTypes,
} from "@/content/model/plan-labels";
import type {
  ExamSampleQuestion,
  HomeworkSuggestion,
  LessonMedia,
  MediaRef,
  StepNote,
  TeachingStep,
} from "@/store/core/records";
import {
  type Block,
  filled,
  isSameLabel,
  joined,
  type Known,
  keyOf,
  type Line,
  labelsOf,
  oneOf,
  type Refuse,
  splitAt,
  splitLabel,
  wholeNumber,
} from "./plan-lines";

/** A plan as it was written, and where its questions stand. */
export type PlanText = LessonPlanDraft & { questionLines: Line[] };

const TRUTHS = ["درست", "نادرست"];
const ANSWER_LABEL = { answer: "پاسخ", answerNote: "یادداشت پاسخ" };

/** What may stand under a topic's "##" headings. */
export const PLAN_SECTIONS: readonly Known<PlanText>[] = [
  { label: "اهداف جلسه", read: ({ lines }, refuse) => ({ sessionObjectives: readList(lines, refuse) }) },
  { label: "پیش‌نیاز", read: ({ lines }) => ({ prerequisite: joined(lines) }) },
  { label: "وسایل معلم", read: ({ lines }, refuse) => ({ teacherMaterials: readList(lines, refuse) }) },
  { label: "وسایل دانش‌آموز", read: ({ lines }, refuse) => ({ studentMaterials: readList(lines, refuse) }) },
  { label: "روش تدریس", read: ({ lines }) => ({ teachingMethod: joined(lines) }) },
  {
    label: "گام‌های تدریس",
    read: ({ lines }, refuse) => ({
      teachingSteps: blocksOf(lines, '"### ۱۰ دقیقه: …"', refuse).flatMap((block) => readStep(block, refuse)),
    }),
  },
  { label: "نکات معلم", read: ({ lines }, refuse) => ({ teacherNotes: readNotes(lines, refuse) }) },
  {
    label: "پیشنهاد تکلیف",
    read: ({ lines }, refuse) => ({ homeworkSuggestions: readHomework(lines, refuse) }),
  },
  { label: "سؤال‌های نمونه‌ی آزمون", read: ({ lines }, refuse) => readQuestions(lines, refuse) },
  { label: "پیوست‌های رسانه‌ای", read: ({ lines }, refuse) => ({ media: readMedia(lines, refuse) }) },
];

function readList(lines: readonly Line[], refuse: Refuse): string[] {
  return filled(lines).flatMap((line) => {
    const text = listItem(line);
    if (text) return [text];
    refuse(line, 'expected "- …"');
    return [];
  });
}

function readStep({ head, lines }: Block, refuse: Refuse): TeachingStep[] {
  const [, minutes = "", title = ""] = /^(\S+)\s+دق[یي]قه\s*:\s*(.+)$/.exec(head.text) ?? [];
  const duration = wholeNumber(minutes);
  if (!duration) refuse(head, 'expected minutes and a title, like "### ۱۰ دقیقه: تمرین"');

  const media: MediaRef[] = [];
  const description: Line[] = [];
  for (const line of lines) {
    const entry = splitLabel(line);
    if (isNote(line)) continue;
    if (entry && isSameLabel(entry.label, "پیوست")) media.push(...readMediaRef(line, entry.text, refuse));
    else description.push(line);
  }
  const notes = readNotes(lines.filter(isNote), refuse);
  return duration ? [{ duration, title, description: joined(description), notes, media }] : [];
}

function isNote({ text }: Line): boolean {
  return text.startsWith(">");
}

function readNotes(lines: readonly Line[], refuse: Refuse): StepNote[] {
  const expected = `expected "> ${STEP_NOTE_LABEL.rationale}: …"`;
  for (const line of filled(lines)) if (!isNote(line)) refuse(line, expected);
  const texts = lines.filter(isNote).map((line) => ({ ...line, text: line.text.slice(1).trim() }));
  return readLabelled(texts, STEP_NOTE_LABEL, stepNoteTypes(), refuse).map(({ key, text }) => ({
    type: key,
    text,
  }));
}

function readHomework(lines: readonly Line[], refuse: Refuse): HomeworkSuggestion[] {
  const entries = readLabelled(lines, HOMEWORK_LABEL, HOMEWORK_LEVELS, refuse);
  entries.forEach(({ key, line }, index) => {
    if (entries.findIndex((entry) => entry.key === key) < index)
      refuse(line, `expected only one text for "${HOMEWORK_LABEL[key]}"`);
  });
  return entries.map(({ key, text }) => ({ level: key, text }));
}

/** Texts that begin with one of the labels. A line without any goes on the text above it. */
function readLabelled<Key extends string>(
  lines: readonly Line[],
  labels: Record<Key, string>,
  keys: readonly Key[],
  refuse: Refuse,
) {
  const entries: { key: Key; line: Line; text: string }[] = [];
  filled(lines).forEach((line, index) => {
    const { label, text } = splitLabel(line) ?? { text: "" };
    const key = label === undefined ? undefined : keyOf(labels, keys, label);
    const last = entries.at(-1);
    if (key) entries.push({ key, line, text });
    else if (label !== undefined || index === 0)
      refuse(line, `"${label ?? line.text}" is unknown here, expected ${labelsOf(labels, keys)}`);
    else if (last) last.text += `\n${line.text}`;
  });
  return entries;
}

function readQuestions(lines: readonly Line[], refuse: Refuse) {
  const examSampleQuestions: ExamSampleQuestion[] = [];
  const questionLines: Line[] = [];
  for (const { head, lines: own } of blocksOf(lines, `"### ${EXAM_TYPE_LABEL.short_answer}"`, refuse)) {
    const type = keyOf(EXAM_TYPE_LABEL, EXAM_QUESTION_TYPES, head.text);
    if (!type) {
      refuse(
        head,
        `"${head.text}" is no kind of question, expected ${labelsOf(EXAM_TYPE_LABEL, EXAM_QUESTION_TYPES)}`,
      );
      continue;
    }
    const question = readQuestion(type, own);
    if (type === "true_false" && !["", ...TRUTHS].includes(question.answer))
      refuse(head, `"${question.answer}" can't be its answer, expected ${oneOf(TRUTHS)}`);
    if (question.question) questionLines.push(head);
    else refuse(head, "expected the question's text below");
    examSampleQuestions.push(question);
  }
  return { examSampleQuestions, questionLines };
}

function readQuestion(type: ExamSampleQuestion["type"], lines: readonly Line[]): ExamSampleQuestion {
  const parts: Record<"question" | "answer" | "answerNote", Line[]> = {
    question: [],
    answer: [],
    answerNote: [],
  };
  const options: string[] = [];
  let current: keyof typeof parts = "question";
  for (const line of lines) {
    const { label = "", text = "" } = splitLabel(line) ?? {};
    const next = keyOf(ANSWER_LABEL, ["answer", "answerNote"], label);
    const option = type === "multiple_choice" && listItem(line);
    if (next) {
      current = next;
      parts[current].push({ ...line, text });
    } else if (option) options.push(option);
    else parts[current].push(line);
  }
  return {
    type,
    question: joined(parts.question),
    answer: joined(parts.answer),
    options,
    answerNote: joined(parts.answerNote),
  };
}

function readMedia(lines: readonly Line[], refuse: Refuse): LessonMedia {
  const media = emptyMedia();
  for (const line of filled(lines)) {
    const { label = line.text, text = "" } = splitLabel(line) ?? {};
    const bucket = keyOf(MEDIA_BUCKET_LABEL, MEDIA_BUCKETS, label);
    if (bucket) media[bucket].push(...readMediaRef(line, text, refuse));
    else refuse(line, `"${label}" is unknown here, expected ${labelsOf(MEDIA_BUCKET_LABEL, MEDIA_BUCKETS)}`);
  }
  return media;
}

function readMediaRef(line: Line, text: string, refuse: Refuse): MediaRef[] {
  const [, assetId, caption = ""] = /^([!-{}~]+)\s*(?:\|\s*(.*))?$/.exec(text) ?? [];
  if (assetId) return [{ assetId, caption }];
  refuse(line, 'expected the id of a file and what to call it, like "adad-3-karbarg | …"');
  return [];
}

function listItem({ text }: Line): string | undefined {
  return /^-\s*(.+)$/.exec(text)?.[1];
}

/** What stands under the "###" headings. Before the first there may be nothing. */
function blocksOf(lines: readonly Line[], expected: string, refuse: Refuse): Block[] {
  const { before, blocks } = splitAt("###", lines);
  const [stray] = filled(before);
  if (stray) refuse(stray, `expected ${expected} before this text`);
  return blocks;
}
