import type { OutputFile } from "./output-file";

const ADDRESS_LIFE_MS = 10_000;

/** Hands the file to the browser's downloads. */
export function downloadFile(file: OutputFile): void {
  const content =
    "body" in file
      ? new Blob([file.body], { type: `${file.mime};charset=utf-8` })
      : new Blob([bytesOf(file.base64)], { type: file.mime });
  downloadBlob(content, file.name);
}

/** The same for a file that was fetched. */
export function downloadBlob(content: Blob, name: string): void {
  const link = document.createElement("a");
  link.href = URL.createObjectURL(content);
  link.download = name;
  link.hidden = true;
  document.body.append(link);
  link.click();
  link.remove();
  // Some browsers read the content only after the click has long returned.
  setTimeout(() => URL.revokeObjectURL(link.href), ADDRESS_LIFE_MS);
}

function bytesOf(base64: string): Uint8Array<ArrayBuffer> {
  const text = atob(base64);
  const bytes = new Uint8Array(text.length);
  // A class's report cards are five million bytes: one function call for each would stop the page for seconds.
  for (let index = 0; index < bytes.length; index++) bytes[index] = text.charCodeAt(index);
  return bytes;
}
