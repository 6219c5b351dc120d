import { Button } from "@/shell/controls/button";
import { ResponsiveSheet } from "@/shell/controls/responsive-sheet";
import { SchoolShareControls } from "./school-share-controls";

interface SchoolShareSheetProps {
  linkId: string;
  classroomName: string;
  organizationName: string;
  onClose: () => void;
}

export function SchoolShareSheet({
  linkId,
  classroomName,
  organizationName,
  onClose,
}: SchoolShareSheetProps) {
  return (
    <ResponsiveSheet open onClose={onClose} title="اجازه‌ی دید مدیر">
      <div className="grid gap-4">
        <p className="wrap-anywhere text-muted-foreground">{`«${classroomName}»، از «${organizationName}»`}</p>
        <SchoolShareControls linkId={linkId} />
        <Button variant="secondary" className="w-full" onClick={onClose}>
          بستن
        </Button>
      </div>
    </ResponsiveSheet>
  );
}
