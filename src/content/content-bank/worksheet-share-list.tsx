import { Check, File, Send } from "lucide-react";
import { useState } from "react";
import { Button } from "@/shell/controls/button";
import { useMoment } from "@/shell/use-moment";
import type { Worksheet } from "@/store/core/records";
import { toPersianText } from "@/store/rules/digits";
import { shareWorksheetFile } from "./worksheet-file";

const NOTICE_MS = 2500;

export function WorksheetShareList({ worksheets }: { worksheets: readonly Worksheet[] }) {
  return (
    <ul className="rows [--rule-start:60px]">
      {worksheets.map((worksheet) => (
        <WorksheetRow key={worksheet.id} worksheet={worksheet} />
      ))}
    </ul>
  );
}

function WorksheetRow({ worksheet }: { worksheet: Worksheet }) {
  const [isSharing, setSharing] = useState(false);
  const [notice, setNotice] = useMoment<"saved" | "error">(NOTICE_MS);

  async function share() {
    setSharing(true);
    setNotice(undefined);
    const result = await shareWorksheetFile(worksheet);
    setNotice(result === "saved" || result === "error" ? result : undefined);
    setSharing(false);
  }

  return (
    <li className="flex min-h-16 items-center gap-3 py-2">
      <Thumbnail src={worksheet.fileUrl} />
      <div className="grid min-w-0 flex-1">
        <span className="wrap-anywhere font-semibold">{toPersianText(worksheet.title)}</span>
        <span role="status" className="text-xs">
          {notice === "saved" && (
            <span className="flex items-center gap-1 text-success-foreground">
              <Check aria-hidden className="size-4" />
              ذخیره شد — در شاد ضمیمه کن
            </span>
          )}
          {notice === "error" && <span className="text-destructive-foreground">خطا — دوباره تلاش کن</span>}
        </span>
      </div>
      <Button
        variant="quiet"
        size="icon"
        aria-label="ارسال به گروه"
        busy={isSharing}
        disabled={isSharing}
        onClick={share}
      >
        <Send />
      </Button>
    </li>
  );
}

function Thumbnail({ src }: { src: string }) {
  const [isPicture, setPicture] = useState(true);
  return (
    <span className="relative grid size-12 flex-none place-items-center overflow-clip rounded-sm bg-muted text-muted-foreground">
      <File aria-hidden />
      {isPicture && (
        <img
          src={src}
          alt=""
          loading="lazy"
          onError={() => setPicture(false)}
          className="absolute inset-0 size-full object-cover"
        />
      )}
    </span>
  );
}
