import type { RecordPayload, RecordVerdict } from "@/store/core/wire";
import { type Account, replaces, rowKey, type Sent } from "./account";
import { contentText, hashText } from "./same-content";
import type { LessonPart, LessonParts, Standing, StoredRecord } from "./stored-rows";

const KEPT_STATES = 20;
const NONE = "";

interface Lesson {
  /** Only where the teacher has made the text her own. */
  text?: RecordPayload;
  order?: number;
  /** Belongs to the latest change, whatever it was about. */
  rest: RecordPayload;
}

/** Only live rows are judged here. */
type Live<T> = T & { payload: RecordPayload };
type Outcome = "untouched" | "same" | "stored" | "lost";

/**
 * Moving one topic sends the order of its whole subject, with the text of every topic that the teacher has edited.
 * Such a text may be older than another device's, so what the sender hasn't changed never competes.
 */
export function judgeLesson(
  account: Account,
  stored: Live<StoredRecord>,
  sent: Live<Sent> & { id: string },
): RecordVerdict {
  const { id, t } = sent;
  const [ours, theirs] = [readLesson(stored.payload), readLesson(sent.payload)];
  const { text, order } = stored.parts ?? newLessonParts(stored.payload, { s: stored.seq, t: stored.t });
  const forText = judgePart(account, text, hashOf(ours.text), hashOf(theirs.text), sent);
  // A device without an order of its own never takes away another's.
  const forOrder =
    theirs.order === undefined
      ? "untouched"
      : judgePart(account, order, hashOf(ours.order), hashOf(theirs.order), sent);

  const isStored = forText === "stored" || forOrder === "stored";
  if (!isStored && (forText === "lost" || forOrder === "lost")) {
    const { seq, payload } = stored;
    return { id, status: "lost", seq, winner: { deleted: false, payload, t: stored.t } };
  }

  const result: Lesson = {
    text: forText === "stored" ? theirs.text : ours.text,
    order: forOrder === "stored" ? theirs.order : ours.order,
    rest: ours.text && (!theirs.text || t < stored.t) ? ours.rest : theirs.rest,
  };
  const isAsSent = isSameLesson(result, theirs);
  const isNew = !isAsSent || !isSameLesson(result, ours);
  // The first number stands for what was sent. What came out of it gets the next one, so that the sender pulls it.
  const seq = isNew ? ++account.seq : stored.seq;
  const resultSeq = isAsSent ? seq : ++account.seq;

  const settle = (part: LessonPart, outcome: Outcome, sentHash: string, hash: string): LessonPart => ({
    s: outcome === "stored" || !isAsSent ? resultSeq : part.s,
    t: outcome === "stored" ? t : outcome === "same" ? Math.max(part.t, t) : part.t,
    past: isNew ? remember(part.past, [seq, sentHash], [resultSeq, hash]) : part.past,
  });
  const parts = {
    text: settle(text, forText, hashOf(theirs.text), hashOf(result.text)),
    order: settle(order, forOrder, hashOf(theirs.order), hashOf(result.order)),
  };
  account.rows.set(rowKey("lessonContent", id), {
    ...stored,
    seq: resultSeq,
    t: Math.max(parts.text.t, parts.order.t),
    payload: isAsSent ? sent.payload : writeLesson(result),
    parts,
  });
  return { id, status: "applied", seq };
}

/** For a lesson content that wasn't there, or was deleted: then what it lacks is missing since the deletion. */
export function newLessonParts(
  payload: RecordPayload,
  now: Standing,
  before: Standing = { s: 0, t: 0 },
): LessonParts {
  const { text, order } = readLesson(payload);
  const partOf = (value: unknown): LessonPart =>
    value === undefined ? { ...before, past: [] } : { ...now, past: [[now.s, hashOf(value)]] };
  return { text: partOf(text), order: partOf(order) };
}

function judgePart(
  account: Account,
  part: LessonPart,
  ourHash: string,
  theirHash: string,
  sent: Sent,
): Outcome {
  const seenHash = hashAt(part.past, sent.baseSeq);
  if (theirHash === seenHash) return "untouched";
  if (theirHash === ourHash) return "same";
  // Only where the sender is known to have had a text can a missing one mean that she took it back.
  if (theirHash === NONE && seenHash === undefined) return "untouched";
  return replaces(sent, part, account) ? "stored" : "lost";
}

/** What stood there at that sequence; undefined when that is longer ago than remembered. */
function hashAt(past: LessonPart["past"], seq: number): string | undefined {
  if (seq === 0) return NONE;
  const state = past.filter(([since]) => since <= seq).at(-1);
  return state ? state[1] : past.length < KEPT_STATES ? NONE : undefined;
}

function remember(past: LessonPart["past"], ...states: LessonPart["past"]): LessonPart["past"] {
  const all = [...past];
  for (const state of states) if (state[1] !== (all.at(-1)?.[1] ?? NONE)) all.push(state);
  return all.slice(-KEPT_STATES);
}

function readLesson(payload: RecordPayload): Lesson {
  const { orderOnly, teacherPlanOrder, planOrder, updatedAt, ...text } = payload;
  return {
    text: orderOnly ? undefined : text,
    order: typeof teacherPlanOrder === "number" ? teacherPlanOrder : undefined,
    rest: { planOrder, updatedAt },
  };
}

function writeLesson({ text, order, rest }: Lesson): RecordPayload {
  const place = order === undefined ? {} : { teacherPlanOrder: order, planOrder: order };
  return text ? { ...text, teacherPlanOrder: null, ...rest, ...place } : { orderOnly: 1, ...place };
}

const isSameLesson = (a: Lesson, b: Lesson) => contentText(writeLesson(a)) === contentText(writeLesson(b));
const hashOf = (value: unknown) => (value === undefined ? NONE : hashText(contentText(value)));
