import { FileText, Share2 } from "lucide-react";
import { useState } from "react";
import { isPhoneShell } from "@/platform/native";
import { DorvikStore } from "@/platform/native-modules";
import { Button } from "@/shell/controls/button";
import { downloadBlob } from "@/shell/output/download-file";
import { rawFetch } from "@/shell/server/raw-fetch";
import { useOnlineStatus } from "@/shell/use-online-status";
import { useWrite } from "@/shell/use-write";
import { toPersianText } from "@/store/rules/digits";
import { assetCacheService } from "./cache/asset-cache-service";
import type { ResolvedMediaSource } from "./cache/media-source";
import { shareNamedCopy } from "./share-media";

interface PdfAttachmentRowProps {
  assetId: string;
  caption: string;
  source: ResolvedMediaSource;
}

export function PdfAttachmentRow({ assetId, caption, source }: PdfAttachmentRowProps) {
  const isOnline = useOnlineStatus();
  const [message, setMessage] = useState<string>();
  const sharing = useWrite();
  const opening = useWrite();

  async function share() {
    setMessage(undefined);
    setMessage(await shareNamedCopy(assetId, caption));
  }

  async function open() {
    setMessage(undefined);
    if (isOnline) {
      const url = (await assetCacheService.getNetworkUrl(assetId)) ?? source.uri;
      if (isPhoneShell()) await DorvikStore.openInBrowser({ url });
      else window.open(url, "_blank", "noopener");
    } else if (isPhoneShell()) await share();
    else {
      const copy = await rawFetch(source.uri);
      downloadBlob(await copy.blob(), `${caption || "PDF"}.pdf`);
    }
  }

  const notice = message ?? opening.error;
  return (
    <div className="grid w-104 max-w-full grid-cols-1 gap-1">
      <div className="flex items-center gap-1 rounded-md bg-muted p-1.5">
        <Button
          variant="ghost"
          className="min-w-0 flex-1 justify-start px-2"
          onClick={() => opening.run(open, "باز نشد — دوباره تلاش کن")}
        >
          <span className="cat-ember grid size-9 flex-none place-items-center rounded-sm">
            <FileText aria-hidden className="size-5 text-(--cat-vivid)" />
          </span>
          <span className="wrap-anywhere min-w-0 text-start text-sm">
            {toPersianText(caption || "باز کردن PDF")}
          </span>
        </Button>
        <Button
          variant="ghost"
          size="icon"
          aria-label="اشتراک‌گذاری"
          busy={sharing.isBusy}
          disabled={sharing.isBusy}
          onClick={() => sharing.run(share, "")}
        >
          <Share2 />
        </Button>
      </div>
      <p role="status" className="px-1 text-muted-foreground text-xs empty:absolute">
        {notice}
      </p>
    </div>
  );
}
