import { Download, FileText, Share2 } from "lucide-react";
import { useState } from "react";
import { Button } from "@/shell/controls/button";
import { showRefusal } from "@/shell/controls/show-refusal";
import type { OutputMode } from "@/shell/output/deliver-output-file";
import { saveResultMessage, shareResultMessage } from "@/shell/output/output-messages";
import { EXPORT_OPTIONS, type ExportKind, exportResultText } from "./account-data-texts";
import { exportData } from "./export-data";

const MODES = [
  { mode: "save", label: "ذخیره در گوشی", Icon: Download },
  { mode: "share", label: "اشتراک‌گذاری", Icon: Share2 },
] as const;

/** The files that a teacher can take out at any time, also when nothing can be recorded. */
export function DataExportPanel() {
  const [running, setRunning] = useState<{ kind: ExportKind; mode: OutputMode }>();
  const [message, setMessage] = useState<{ text: string; isError: boolean }>();

  async function start(kind: ExportKind, mode: OutputMode) {
    setRunning({ kind, mode });
    setMessage(undefined);
    const { result, location } = await exportData(kind, mode);
    setRunning(undefined);
    const text =
      exportResultText(result) ?? (saveResultMessage(result, location) || shareResultMessage(result));
    setMessage({ text, isError: result === "error" });
  }

  return (
    <div className="grid gap-2.5">
      <ul className="card rows [--rule-start:48px]">
        {EXPORT_OPTIONS.map(({ kind, label, hint }) => (
          <li key={kind} className="grid grid-cols-[auto_1fr] gap-x-3 gap-y-2.5 p-4">
            <FileText aria-hidden className="mt-1 text-primary-ink" />
            <div>
              <h3 id={`export-${kind}`} className="font-semibold leading-relaxed">
                {label}
              </h3>
              <p className="text-muted-foreground text-xs">{hint}</p>
            </div>
            <div className="col-span-full flex flex-wrap gap-2">
              {MODES.map(({ mode, label, Icon }) => {
                const isRunning = running?.kind === kind && running.mode === mode;
                return (
                  <Button
                    key={mode}
                    variant="secondary"
                    size="sm"
                    className="flex-1"
                    aria-describedby={`export-${kind}`}
                    busy={isRunning}
                    disabled={running !== undefined && !isRunning}
                    onClick={() => void start(kind, mode)}
                  >
                    <Icon />
                    {label}
                  </Button>
                );
              })}
            </div>
          </li>
        ))}
      </ul>
      <p role="status" className="text-center text-muted-foreground text-sm empty:hidden">
        {message && <span ref={message.isError ? showRefusal : undefined}>{message.text}</span>}
      </p>
    </div>
  );
}
