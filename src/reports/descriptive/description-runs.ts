import { create } from "zustand";
import { aiErrorMessage } from "@/ai/request/ai-error-texts";
import type { AiCallResult } from "@/ai/request/call-ai";
import { studentContext } from "@/ai/request/student-context";
import { db } from "@/store/core/db";
import type { Subject } from "@/store/core/records";
import { repositories } from "@/store/repositories/repositories";
import type { DescriptiveStudentRow } from "./descriptive-data";
import { subjectPerformanceGenerator } from "./subject-performance-generator";

export interface DescriptionRun {
  status: "loading" | "done" | "error";
  /** Shown in place of the stored one. */
  text?: string;
  /** The text is nowhere but here. */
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
  const text = result.data;
  const isStored = await store(row.student.id, subject.id, text).then(
    () => true,
    () => false,
  );
  show(key, { status: "done", text, ...(!isStored && { isUnsaved: true }) });
  return undefined;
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
