import { createListeners } from "@/platform/listeners";
import { browserStorage } from "@/platform/storage";
import { unsavedCopies } from "@/platform/unsaved-copies";
import { now } from "@/store/core/ids";
import type { AiResult } from "@/store/core/records";
import { TeacherError } from "@/store/core/teacher-error";
import type { JalaliMonthKey } from "@/store/rules/jalali-months";
import { isRecord } from "@/store/rules/untrusted";

const DEBOUNCE_MS = 1200;

export interface AnalysisDraftKey {
  studentId: string;
  /** That of the student, to which a stored text belongs. */
  classroomId: string;
  monthKey: JalaliMonthKey;
}

export interface AnalysisDraftState {
  key: AnalysisDraftKey | undefined;
  text: string;
  /** An analysis is stored for this student and month. */
  hasSaved: boolean;
  savedAt: string | undefined;
  /** "error" with a text: it could not be stored. Without one: the stored text could not be read. */
  status: "idle" | "loading" | "pending" | "saving" | "saved" | "error";
}

type StoredAnalysis = Pick<AiResult, "content" | "updatedAt" | "version">;

export interface AnalysisStorage {
  load(key: AnalysisDraftKey): Promise<StoredAnalysis | null | undefined>;
  /** Gives what stands there now: perhaps a text that another tab has stored and that was typed later. */
  save(key: AnalysisDraftKey, text: string, typedAt: string): Promise<StoredAnalysis>;
  debounceMs?: number;
}

export const CLOSED_DRAFT: AnalysisDraftState = {
  key: undefined,
  text: "",
  hasSaved: false,
  savedAt: undefined,
  status: "idle",
};

export function isSameDraft(a: AnalysisDraftKey | undefined, b: AnalysisDraftKey | undefined): boolean {
  return a !== undefined && b !== undefined && idOf(a) === idOf(b);
}

function idOf({ studentId, monthKey }: AnalysisDraftKey): string {
  return `dorvik-analysis:${studentId}:${monthKey}`;
}

/** `began` is the stored text that was edited; a new analysis has none. */
function readCopy(key: AnalysisDraftKey): { text: string; at: string; began: unknown } | undefined {
  const [newest = ""] = unsavedCopies.keysOf(idOf(key));
  const stored = browserStorage.readJson(newest);
  // Earlier versions kept the text alone.
  const copy: Record<string, unknown> = isRecord(stored) ? stored : { text: browserStorage.read(newest) };
  return typeof copy.text === "string" && copy.text.trim()
    ? { text: copy.text, at: typeof copy.at === "string" ? copy.at : "", began: copy.began }
    : undefined;
}

/**
 * The analysis on the screen, and the promise that it is stored: her edits once she pauses, a new text at once, and
 * whatever still waits before another month comes or the page goes. Saves run one after another, so an older text
 * never lands after a newer one. Until a text is stored the browser keeps a copy of it: a page that ends has no time
 * left for the database.
 */
export class AnalysisDraftStore {
  readonly #listeners = createListeners();
  readonly #storage: AnalysisStorage;
  #state = CLOSED_DRAFT;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #waiting: { key: AnalysisDraftKey; text: string; at: string } | undefined;
  #openings = 0;
  /** What the database has for the open month, once it has been read. */
  #stored: string | undefined;
  /** Rises with every text that comes there. Times don't tell which is the last: another device's clock may be wrong. */
  #version = 0;
  #saves: Promise<unknown> = Promise.resolve();
  /** Texts that the database didn't take. They are shown again with their month, and saved when she asks for it. */
  readonly #refused = new Map<string, string>();

  constructor(storage: AnalysisStorage) {
    this.#storage = storage;
  }

  subscribe = this.#listeners.add;

  getSnapshot = (): AnalysisDraftState => this.#state;

  /** Without a key it closes. */
  async open(key: AnalysisDraftKey | undefined): Promise<void> {
    if (isSameDraft(key, this.#state.key)) return;
    this.flush();
    this.#openings++;
    this.#stored = undefined;
    this.#version = 0;
    this.#show({ ...CLOSED_DRAFT, key });
    if (key) await this.#load(key);
  }

  edit(text: string): void {
    const { key } = this.#state;
    if (!key) return;
    const at = now();
    this.#keepCopy(key, text, at);
    this.#show({ text, status: "pending" });
    this.#waiting = { key, text, at };
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => this.flush(), this.#storage.debounceMs ?? DEBOUNCE_MS);
  }

  /** A new analysis takes the place of the old text, also when another month is open by now. */
  accept(key: AnalysisDraftKey, text: string): void {
    if (isSameDraft(key, this.#waiting?.key)) {
      clearTimeout(this.#timer);
      this.#waiting = undefined;
    }
    if (this.#isOpen(key)) this.#show({ text, status: "saving" });
    this.#persist(key, text);
  }

  /** Shows what another tab or device has stored meanwhile, unless a text of this one still waits: she would go on from the old one. */
  renew({ studentId, monthKey, content, updatedAt, version }: AiResult): void {
    const { key, status } = this.#state;
    if (studentId !== key?.studentId || monthKey !== key.monthKey) return;
    if ((status !== "idle" && status !== "saved") || version <= this.#version || !content.trim()) return;
    this.#stored = content;
    this.#version = version;
    this.#show({ text: content, hasSaved: true, savedAt: updatedAt });
  }

  /** Saves an edit that still waits. */
  flush(): void {
    clearTimeout(this.#timer);
    const waiting = this.#waiting;
    this.#waiting = undefined;
    if (waiting) this.#persist(waiting.key, waiting.text, waiting.at);
  }

  /** Tries again what failed: to save the text or, without one, to read it. */
  retry(): void {
    const { key, text, status } = this.#state;
    if (!key) return;
    if (text.trim()) this.#persist(key, text);
    else if (status === "error") void this.#load(key);
  }

  async #load(key: AnalysisDraftKey): Promise<void> {
    const opening = this.#openings;
    this.#show({ status: "loading" });
    // A text of this month may still be on its way to the database.
    await this.#saves;
    let hasFailed = false;
    const stored = await this.#storage.load(key).catch(() => {
      hasFailed = true;
      return null;
    });
    // Another month was opened, or a new analysis has come.
    if (opening !== this.#openings || this.#state.status !== "loading") return;
    const content = stored?.content.trim() ? stored.content : "";
    const saved = content ? { hasSaved: true, savedAt: stored?.updatedAt } : {};
    const refused = this.#refused.get(idOf(key));
    const copy = readCopy(key);
    this.#stored = content;
    this.#version = stored?.version ?? 0;
    // Over a newer text, as another device may have sent it, the copy would take that one back.
    const isLatest =
      copy?.began === undefined || copy.began === content || (stored && copy.at > stored.updatedAt);
    if (refused !== undefined) {
      this.#show({ ...saved, text: refused, status: "error" });
    } else if (copy && copy.text !== content && isLatest) {
      this.#show({ ...saved, text: copy.text });
      this.#persist(key, copy.text, copy.at);
    } else if (hasFailed) {
      this.#show({ status: "error" });
    } else {
      this.#forget(key);
      this.#show({ ...saved, text: content, status: "idle" });
    }
  }

  /** Never an empty text: clearing the field doesn't delete what is stored. */
  #persist(key: AnalysisDraftKey, text: string, at = now()): void {
    if (!text.trim()) {
      this.#forget(key, at);
      if (this.#isOpen(key)) this.#show({ status: this.#state.hasSaved ? "saved" : "idle" });
      return;
    }
    this.#keepCopy(key, text, at);
    if (this.#isOpen(key)) this.#show({ status: "saving" });
    this.#saves = this.#saves.then(() => this.#save(key, text, at));
  }

  async #save(key: AnalysisDraftKey, text: string, at: string): Promise<void> {
    try {
      const { content, updatedAt, version } = await this.#storage.save(key, text, at);
      this.#forget(key, at);
      const copy = readCopy(key);
      // Of a newer text, which now goes on from this one.
      if (copy) unsavedCopies.keep(idOf(key), { ...copy, began: content });
      if (!this.#isOpen(key)) return;
      this.#stored = content;
      this.#version = version;
      const isLatest = !this.#waiting && this.#state.text === text;
      this.#show({ hasSaved: true, savedAt: updatedAt, ...(isLatest && { text: content, status: "saved" }) });
    } catch (failure) {
      this.#refused.set(idOf(key), text);
      // Where nothing may be written, the next start would only be refused again.
      if (failure instanceof TeacherError) unsavedCopies.forget(idOf(key), at);
      // A newer text, still waiting, has its own turn.
      if (this.#isOpen(key) && this.#state.text === text) this.#show({ status: "error" });
    }
  }

  #keepCopy(key: AnalysisDraftKey, text: string, at: string): void {
    unsavedCopies.forget(idOf(key), at);
    unsavedCopies.keep(idOf(key), { text, at, ...(this.#isOpen(key) && { began: this.#stored }) });
  }

  #forget(key: AnalysisDraftKey, at = now()): void {
    this.#refused.delete(idOf(key));
    unsavedCopies.forget(idOf(key), at);
  }

  #isOpen(key: AnalysisDraftKey): boolean {
    return isSameDraft(key, this.#state.key);
  }

  #show(changes: Partial<AnalysisDraftState>): void {
    this.#state = { ...this.#state, ...changes };
    this.#listeners.tell();
  }
}
