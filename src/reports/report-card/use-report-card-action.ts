import { useState } from "react";
import { deliverOutputFile, type OutputMode } from "@/shell/output/deliver-output-file";
import { type BinaryOutputFile, binaryFile } from "@/shell/output/output-file";
import { saveResultMessage } from "@/shell/output/output-messages";
import { useWrite } from "@/shell/use-write";
import { TeacherError } from "@/store/core/teacher-error";

interface Progress {
  done: number;
  total: number;
}

export type OnProgress = (done: number, total: number) => void;

/** Makes one file at a time and hands it over. */
export function useReportCardAction() {
  const { isBusy, error, run } = useWrite();
  const [running, setRunning] = useState<{ key: string; progress?: Progress }>();
  const [outcome, setOutcome] = useState<string>();

  function runReportCardAction(
    key: string,
    build: (onProgress: OnProgress) => Promise<BinaryOutputFile>,
    mode: OutputMode,
  ): Promise<boolean> {
    return run(async () => {
      setRunning({ key });
      setOutcome(undefined);
      const file = await build((done, total) => setRunning({ key, progress: { done, total } }));
      setOutcome(await deliver(file, mode));
    }, "ساخت کارنامه ناموفق ماند.");
  }

  return { running: isBusy ? running : undefined, isBusy, error, outcome, runReportCardAction };
}

/** Gives what the teacher reads of the delivered file. */
async function deliver(file: BinaryOutputFile, mode: OutputMode): Promise<string> {
  const { result, location } = await deliverOutputFile(binaryFile(file), mode, { keepEarlier: true });
  switch (result) {
    case "saved":
      return saveResultMessage(result, location);
    case "downloaded":
      return `فایل با نام «${file.name}» دانلود شد.`;
    case "shared":
      return "کارنامه ساخته شد و برگه‌ی اشتراک باز شد.";
    case "cancelled":
      return "اشتراک لغو شد؛ فایل موقت پاک شد.";
    case "error":
      throw new TeacherError("تحویل فایل ناموفق ماند؛ دوباره تلاش کن.");
  }
}
