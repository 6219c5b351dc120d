import { useRef, useState } from "react";
import type { HomeworkTone, ParentMessageInput } from "@/ai/prompts/parent-message";
import { briefAiErrorMessage } from "@/ai/request/ai-error-texts";
import { studentContext } from "@/ai/request/student-context";
import { useAiConsentGate } from "@/ai/use-ai-consent-gate";
import { copyToClipboard } from "@/platform/clipboard";
import { useMoment } from "@/shell/use-moment";
import { useWrite } from "@/shell/use-write";
import type { ParentMessageType } from "@/store/core/records";
import { TeacherError } from "@/store/core/teacher-error";
import { repositories } from "@/store/repositories/repositories";
import { getTodayString } from "@/store/rules/dates";
import { readMessageFacts } from "./message-facts";
import { parentMessageGenerator } from "./parent-message-generator";

const COPIED_MS = 2500;
const FAILED = "خطا در تولید پیام";

/** What the teacher chose; the rest comes from the records. */
interface MessageRequest {
  messageType: ParentMessageType;
  audience: ParentMessageInput["audience"];
  studentFirstName: string;
  homeworkTone?: HomeworkTone | undefined;
  /** Facts that the caller knows better than the records. */
  initialContext?: Partial<ParentMessageInput> | undefined;
}

type Outcome =
  | { kind: "message"; text: string }
  | { kind: "warning"; text: string }
  | { kind: "refused"; code: Parameters<typeof briefAiErrorMessage>[0] };

/** A message about one student: written by the model, corrected by the teacher, stored and copied. */
export function useParentMessageDraft(studentId: string) {
  const [messageText, setMessageText] = useState("");
  const [isGenerating, setGenerating] = useState(false);
  const [warning, setWarning] = useState<string>();
  const [generationError, setGenerationError] = useState<string>();
  const [storedText, setStoredText] = useState("");
  const [isCopied = false, setCopied] = useMoment<boolean>(COPIED_MS);
  const consentGate = useAiConsentGate();
  const saving = useWrite();
  /** Only the latest generation may change the draft. */
  const generation = useRef(0);

  /** Whatever still runs is for nothing: its text, its error and its question for consent. */
  function stop() {
    generation.current++;
    consentGate.close();
    setGenerating(false);
    setWarning(undefined);
    setGenerationError(undefined);
    saving.clearError();
  }

  async function generate(request: MessageRequest): Promise<void> {
    stop();
    const own = generation.current;
    setGenerating(true);
    const outcome = await writeMessage(studentId, request).catch(() => undefined);
    if (own !== generation.current) return;
    setGenerating(false);
    if (!outcome) setGenerationError(FAILED);
    else if (outcome.kind === "message") setMessageText(outcome.text);
    else if (outcome.kind === "warning") setWarning(outcome.text);
    else if (!consentGate.handleAiError(outcome.code, () => generate(request))) {
      setGenerationError(briefAiErrorMessage(outcome.code, FAILED));
    }
  }

  async function saveAndCopy(messageType: ParentMessageType): Promise<void> {
    const content = messageText.trim();
    if (!content) return;
    const isStored = await saving.run(() => store(studentId, messageType, content), "خطا در ذخیره");
    if (!isStored) return;
    setStoredText(messageText);
    setCopied(await copyToClipboard(messageText));
  }

  return {
    messageText,
    setMessageText,
    isGenerating,
    warning,
    isSaving: saving.isBusy,
    error: generationError ?? saving.error,
    isCopied,
    hasUnsavedText: messageText.trim() !== "" && messageText !== storedText,
    consentGate,
    generate,
    saveAndCopy,
    stop,
  };
}

async function writeMessage(studentId: string, request: MessageRequest): Promise<Outcome> {
  const { initialContext, ...choice } = request;
  const context = await studentContext(studentId);
  if (!context) return { kind: "refused", code: "no_data" };
  const isHomework = choice.messageType === "homework";
  const read =
    isHomework && initialContext
      ? { facts: initialContext }
      : await readMessageFacts(choice.messageType, context);
  if ("warning" in read) return { kind: "warning", text: read.warning };
  const result = await parentMessageGenerator.generateMessage({ ...read.facts, ...choice }, context);
  return result.ok ? { kind: "message", text: result.data } : { kind: "refused", code: result.error };
}

/** In the student's own classroom, which need not be the active one. */
async function store(studentId: string, messageType: ParentMessageType, content: string): Promise<void> {
  const student = await repositories.student.getById(studentId);
  if (!student) throw new TeacherError("دانش‌آموز یافت نشد");
  await repositories.parentMessage.create({
    classroomId: student.classroomId,
    studentId,
    messageType,
    channel: "shad",
    content,
    generatedByAI: true,
    date: getTodayString(),
  });
}
