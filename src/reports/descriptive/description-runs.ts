import { create } from "zustand";
import { aiErrorMessage } from "@/ai/request/ai-error-texts";
import type { AiCallResult } from "@/ai/request/call-ai";
import { studentContext } from "@/ai/request/student-context";
import { browserStorage } from "@/platform/storage";
import { db } from "@/store/core/db";
import type { Subject } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import type { DescriptiveStudentRow } from "./descriptive-data";
import { subjectPerformanceGenerator } from "./subject-performance-generator";

export interface DescriptionRun {
  status: "loading" | "done" | "error";
  /** Shown in place of the stored one. */
  text?: string;
  /** The database didn't take the text. Until it does, the browser keeps it, also beyond this page. */
  isUnsaved?: boolean;
  errorMessage?: string;
}

interface Runs {
  /** By subject and student. */
  runs: Readonly<Record<string, DescriptionRun | undefined>>;
  /** Texts for the whole class are being written, one after another. */
  isWritingAll: boolean;
}

/** Requests go on when the teacher chooses another subject or leaves the page. */
export const useDescriptionRuns = create<Runs>(() => ({ runs: {}, isWritingAll: false }));

export function descriptionRunKey(subjectId: string, studentId: string): string {
  return `${subjectId} ${studentId}`;
}

const copyKeyOf = (key: string) => `dorvik-description:${key}`;

function show(key: string, run: DescriptionRun | undefined): void {
  useDescriptionRuns.setState(({ runs }) => ({ runs: { ...runs, [key]: run } }));
}

/** Leaves what still runs, and texts that could not be stored. */
export function forgetEndedRuns(): void {
  useDescriptionRuns.setState(({ runs }) => ({
    runs: Object.fromEntries(
      Object.entries(runs).filter(([, run]) => run?.status === "loading" || run?.isUnsaved),
    ),
  }));
}

/** Shows the texts of a subject that an earlier page could not store. */
export function recallUnsavedTexts(subjectId: string, studentIds: readonly string[]): void {
  const { runs } = useDescriptionRuns.getState();
  for (const key of studentIds.map((id) => descriptionRunKey(subjectId, id))) {
    const text = browserStorage.read(copyKeyOf(key));
    if (text && !runs[key]) show(key, { status: "done", text, isUnsaved: true });
  }
}

/** Tries again to store a text that the database didn't take. */
export async function saveAgain(subjectId: string, studentId: string): Promise<void> {
  const run = useDescriptionRuns.getState().runs[descriptionRunKey(subjectId, studentId)];
  if (run?.text && run.isUnsaved && run.status !== "loading") await keep(studentId, subjectId, run.text);
}

/** Has the text written and stored. "consent_required" is the caller's to deal with; all else shows by itself. */
export async function writeDescription(
  row: DescriptiveStudentRow,
  subject: Subject,
): Promise<"consent_required" | undefined> {
  const key = descriptionRunKey(subject.id, row.student.id);
  const earlier = useDescriptionRuns.getState().runs[key];
  if (!row.overallLevel || earlier?.status === "loading") return undefined;
  const unsaved = earlier?.isUnsaved ? { text: earlier.text, isUnsaved: true } : {};
  show(key, { ...unsaved, status: "loading" });
  const result = await describe(row, subject).catch(() => ({ ok: false, error: "api_error" }) as const);
  if (!result.ok) {
    const isAboutConsent = result.error === "consent_required";
    const errorMessage = aiErrorMessage(result.error);
    show(key, isAboutConsent ? earlier : { ...unsaved, status: "error", errorMessage });
    return isAboutConsent ? "consent_required" : undefined;
  }
  await keep(row.student.id, subject.id, result.data);
  return undefined;
}

async function keep(studentId: string, subjectId: string, text: string): Promise<void> {
  const key = descriptionRunKey(subjectId, studentId);
  try {
    await store(studentId, subjectId, text);
    browserStorage.remove(copyKeyOf(key));
    show(key, { status: "done", text });
  } catch {
    browserStorage.write(copyKeyOf(key), text);
    show(key, { status: "done", text, isUnsaved: true });
  }
}

async function describe(row: DescriptiveStudentRow, subject: Subject): Promise<AiCallResult<string>> {
  const context = await studentContext(row.student.id);
  const { overallLevel, questionDistribution, examResults, relevantNotes } = row;
  if (!context || !overallLevel) return { ok: false, error: "no_data" };
  return subjectPerformanceGenerator.generateDescription(
    { subjectName: subject.name, overallLevel, questionDistribution, examResults, relevantNotes },
    context,
  );
}

/** A page that dies in between must not lose both texts. */
async function store(studentId: string, subjectId: string, content: string): Promise<void> {
  const student = await repositories.student.getById(studentId);
  if (!student) throw new Error("Student not found");
  const { classroomId } = student;
  await db.transaction("rw", db.aiResults, async () => {
    const earlier = await repositories.aiResult.getByStudentAndSubject(studentId, subjectId);
    if (earlier) await repositories.aiResult.delete(earlier.id);
    await repositories.aiResult.create({
      classroomId,
      studentId,
      type: "descriptive_report",
      content,
      subjectId,
    });
  });
}
