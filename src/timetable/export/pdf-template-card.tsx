import { Check } from "lucide-react";
import { cn } from "@/shell/controls/cn";
import { A4_LANDSCAPE } from "@/timetable/pdf/html-pdf";

interface PdfTemplateCardProps extends PdfTemplateThumbnailProps {
  name: string;
  description: string;
  isForPrinters?: boolean;
  isChosen: boolean;
  /** Without it the card is the only choice. */
  onChoose?: () => void;
}

export function PdfTemplateCard({
  name,
  description,
  isForPrinters,
  isChosen,
  onChoose,
  ...thumbnail
}: PdfTemplateCardProps) {
  const Card = onChoose ? "label" : "div";
  return (
    <Card
      data-chosen={isChosen}
      className={cn("option relative flex items-center gap-3 p-2", onChoose && "press")}
    >
      {onChoose && (
        <input
          type="radio"
          name="pdf-template"
          className="cover-radio"
          checked={isChosen}
          onChange={onChoose}
        />
      )}
      <PdfTemplateThumbnail {...thumbnail} />
      <span className="grid flex-1 justify-items-start gap-0.5">
        <span className="flex flex-wrap items-center gap-2 font-semibold text-base">
          {name}
          {isForPrinters && <span className="badge badge-success">مناسب پرینتر</span>}
        </span>
        <span className="text-sm">{description}</span>
      </span>
      {isChosen && <Check className="size-5 flex-none" />}
    </Card>
  );
}

interface PdfTemplateThumbnailProps {
  /** From a template, which escapes every text of the teacher's. */
  html: string;
  background: string;
}

const THUMBNAIL_WIDTH = 96;

export function PdfTemplateThumbnail({ html, background }: PdfTemplateThumbnailProps) {
  const { widthPx, heightPx } = A4_LANDSCAPE;
  return (
    <span
      aria-hidden
      className="relative block h-17 flex-none overflow-hidden rounded-sm border border-line"
      style={{ width: THUMBNAIL_WIDTH, backgroundColor: background }}
    >
      <span
        className="absolute top-0 right-0 block origin-top-right"
        style={{ width: widthPx, height: heightPx, transform: `scale(${THUMBNAIL_WIDTH / widthPx})` }}
        // biome-ignore lint/security/noDangerouslySetInnerHtml: see `html`
        dangerouslySetInnerHTML={{ __html: html }}
      />
    </span>
  );
}
