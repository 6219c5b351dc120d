import { X } from "lucide-react";
import { isPhoneShell } from "@/platform/native";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import type { LegalDocument } from "./legal-document";

interface LegalReaderProps {
  document: LegalDocument;
  onClose: () => void;
}

/** In the phone shell the pages come from the phone itself, so there only the build can name the site. */
const SITE = import.meta.env.NEXT_PUBLIC_SITE_URL || (isPhoneShell() ? "" : location.origin);

/** Shows one document over the page until the teacher closes it. */
export function LegalReader({
  document: { title, version, updatedAt, sections },
  onClose,
}: LegalReaderProps) {
  return (
    <ResponsiveSheet
      open
      onClose={onClose}
      variant="fullscreen"
      label={title}
      maxWidthClass="max-w-3xl"
      bodyClassName="p-0"
    >
      <header className="sticky top-0 flex items-center gap-2 border-line border-b bg-background px-3 py-1.5 xl:bg-sheet">
        <Button variant="secondary" size="icon" aria-label="بستن" onClick={onClose}>
          <X />
        </Button>
        <h2 className="flex-1 text-center font-bold text-sm">{title}</h2>
        <span className="w-11" />
      </header>
      <article className="mx-auto grid max-w-2xl gap-2 px-4 pt-4 pb-8">
        <p className="text-muted-foreground text-xs">
          نسخه‌ی {version} · آخرین به‌روزرسانی: {updatedAt}
        </p>
        {sections.map((section) => (
          <section key={section.title} className="grid gap-2">
            <h3 className="mt-3 font-bold text-lg">{section.title}</h3>
            {section.paragraphs.map((paragraph) => (
              <p
                key={paragraph}
                className={cn(
                  !paragraph.startsWith("⚠️") && "text-muted-foreground",
                  paragraph.startsWith("•") && "ps-4",
                )}
              >
                {paragraph}
              </p>
            ))}
          </section>
        ))}
        {SITE && (
          <p className="mt-6 text-center text-muted-foreground text-xs">
            <bdi dir="ltr">{SITE}</bdi>
          </p>
        )}
      </article>
    </ResponsiveSheet>
  );
}
