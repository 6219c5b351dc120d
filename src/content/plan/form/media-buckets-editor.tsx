import { MEDIA_BUCKET_LABEL, MEDIA_BUCKETS } from "@/content/model/plan-labels";
import type { LessonMedia } from "@/store/core/records";
import { toPersianDigits } from "@/store/rules/digits";
import { AttachmentList } from "./attachment-list";

interface MediaBucketsEditorProps {
  media: LessonMedia;
  onChange: (media: LessonMedia) => void;
}

export function MediaBucketsEditor({ media, onChange }: MediaBucketsEditorProps) {
  const count = MEDIA_BUCKETS.reduce((sum, bucket) => sum + media[bucket].length, 0);
  return (
    <>
      <p className="text-sm">
        {count === 0
          ? "این جلسه پیوست رسانه‌ای ندارد."
          : `${toPersianDigits(count)} پیوست. در این نسخه می‌توانی پیوست‌ها را حذف یا مرتب کنی؛ افزودنِ پیوست تازه از محتوای رسمی می‌آید.`}
      </p>
      {MEDIA_BUCKETS.map((bucket) => (
        <AttachmentList
          key={bucket}
          label={MEDIA_BUCKET_LABEL[bucket]}
          hint={bucket === "interactiveExam" ? "فایل HTML خودبسنده — با فایل آزمونِ چاپی یکی نیست" : undefined}
          items={media[bucket]}
          onChange={(items) => onChange({ ...media, [bucket]: items })}
        />
      ))}
    </>
  );
}
