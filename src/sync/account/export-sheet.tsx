import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { EXPORT_INTRO, EXPORT_TITLE } from "../backup/account-data-texts";
import { DataExportPanel } from "../backup/data-export-panel";

interface ExportSheetProps {
  open: boolean;
  onClose: () => void;
}

/** Her records as files, which a device gives that may only be read. */
export function ExportSheet({ open, onClose }: ExportSheetProps) {
  return (
    <ResponsiveSheet open={open} onClose={onClose} title={EXPORT_TITLE}>
      <p className="mb-4 text-muted-foreground">{EXPORT_INTRO}</p>
      <DataExportPanel />
    </ResponsiveSheet>
  );
}
