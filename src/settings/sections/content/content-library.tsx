import { Link } from "wouter";
import { linkTo } from "@/shell/addresses";
import { Button } from "@/shell/controls/button";
import { SettingsSection } from "@/shell/controls/settings-section";

export { ContentLibraryLinkSection as Section };

function ContentLibraryLinkSection() {
  return (
    <SettingsSection title="دریافت طرح درس">
      <Button asChild variant="quiet" size="lg" className="w-full">
        <Link href={linkTo("/content-library")}>مشاهده و دریافت طرح درس‌ها</Link>
      </Button>
    </SettingsSection>
  );
}
