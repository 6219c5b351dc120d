import { ChevronDown } from "lucide-react";
import { useEffect, useState } from "react";
import { Button } from "@/shell/controls/button";
import { cn } from "@/shell/controls/cn";
import { versionService } from "@/shell/server/version-service";
import { repositories } from "@/store/repositories/repositories";
import { toPersianDigits } from "@/store/rules/digits";
import { parseReleaseNotes } from "./release-notes";
import { ReleaseNotesList } from "./release-notes-list";
import { UpdateCard } from "./update-card";
import { STORE_FAILURE, useStorePage } from "./use-store-page";
import type { VersionNews } from "./use-version-news";

const SHOWN_CHANGES = 2;

interface UpdateBannerProps {
  update: NonNullable<VersionNews["update"]>;
  onClose: () => void;
}

/** Offers a newer version to an installed phone. */
export function UpdateBanner({ update: { release, source }, onClose }: UpdateBannerProps) {
  const [isUnfolded, setUnfolded] = useState(false);
  const { headline, items = [] } = parseReleaseNotes(release.releaseNotes) ?? {};
  const name = useTeacherName();

  function putAside() {
    if (release.latest !== null) versionService.dismiss(release.latest);
    onClose();
  }

  return (
    <UpdateCard
      title={
        <>
          {headline ?? "دورویک تازه شد!"}
          {release.versionName && (
            <bdi dir="ltr" className="badge mx-2 bg-accent text-accent-foreground">
              v{toPersianDigits(release.versionName)}
            </bdi>
          )}
        </>
      }
      text={`${name} عزیز، نسخه‌ی تازه آماده‌ست`}
      onLater={putAside}
    >
      {items.length > 0 && <ReleaseNotesList items={isUnfolded ? items : items.slice(0, SHOWN_CHANGES)} />}
      {items.length > SHOWN_CHANGES && (
        <Button
          variant="ghost"
          size="sm"
          aria-expanded={isUnfolded}
          className="justify-self-start"
          onClick={() => setUnfolded(!isUnfolded)}
        >
          {isUnfolded ? "بستن لیست" : `مشاهده‌ی همه‌ی ${toPersianDigits(items.length)} تغییر`}
          <ChevronDown aria-hidden className="fold-chevron" />
        </Button>
      )}
      {source === "bazaar" ? <StoreAction /> : <DownloadAction url={release.downloadUrl} />}
    </UpdateCard>
  );
}

function StoreAction() {
  const { hasFailed, openStorePage } = useStorePage();
  return (
    <>
      <p
        role="status"
        className={cn("text-xs", hasFailed ? "text-destructive-foreground" : "text-muted-foreground")}
      >
        {hasFailed
          ? STORE_FAILURE
          : "اگر در کافه بازار هنوز نسخه‌ی تازه را نمی‌بینی، چند ساعت دیگر دوباره سر بزن."}
      </p>
      <Button onClick={openStorePage}>به‌روزرسانی از کافه بازار</Button>
    </>
  );
}

function DownloadAction({ url }: { url: string | null }) {
  const [isOpening, setOpening] = useState(false);
  async function download() {
    if (!url) return;
    setOpening(true);
    await versionService.openDownload(url).catch(() => undefined);
    setOpening(false);
  }
  return (
    <Button disabled={!url} busy={isOpening} onClick={download}>
      دانلود نسخه‌ی تازه
    </Button>
  );
}

function useTeacherName(): string {
  const [name, setName] = useState("");
  useEffect(() => {
    repositories.teacher.getCurrent().then(
      (teacher) => setName(teacher?.fullName?.trim() ?? ""),
      () => undefined,
    );
  }, []);
  return name || "معلم";
}
