import { memo } from "react";
import { REPORT_PAGE } from "./page-pieces";

interface ReportCardThumbnailProps {
  /** From a template, which escapes every text of the teacher's. */
  html: string;
  background: string;
  width: number;
}

/** Drawn again only for another page: the browser reads the markup anew each time. */
export const ReportCardThumbnail = memo(function ReportCardThumbnail({
  html,
  background,
  width,
}: ReportCardThumbnailProps) {
  return (
    <span
      aria-hidden
      className="relative block flex-none overflow-hidden rounded-sm border border-line"
      style={{
        width,
        height: Math.round((REPORT_PAGE.height * width) / REPORT_PAGE.width),
        backgroundColor: background,
      }}
    >
      <span
        className="pointer-events-none absolute top-0 right-0 block origin-top-right"
        // Not "scale", which older phones don't know: only a corner of the page would show.
        style={{ ...REPORT_PAGE, transform: `scale(${width / REPORT_PAGE.width})` }}
        // biome-ignore lint/security/noDangerouslySetInnerHtml: see `html`
        dangerouslySetInnerHTML={{ __html: html }}
      />
    </span>
  );
});
