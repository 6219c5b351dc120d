import { toPersianDigits } from "@/store/rules/digits";

const MEGABYTE = 1024 ** 2;
const GIGABYTE = 1024 ** 3;

/** Sizes of media files. Whatever there is counts as one megabyte at least. */
export function formatBytesFa(bytes: number): string {
  if (bytes >= GIGABYTE) {
    return `${toPersianDigits((bytes / GIGABYTE).toFixed(1)).replace(".", "٫")} گیگابایت`;
  }
  return `${toPersianDigits(bytes > 0 ? Math.max(1, Math.round(bytes / MEGABYTE)) : 0)} مگابایت`;
}
