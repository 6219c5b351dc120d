import { onTestFinished } from "vitest";

interface Download {
  name: string;
  content: Promise<{ type: string | null; bytes: Uint8Array }>;
}

/** The files that the page hands to the browser from now on. None reaches the disk. */
export function catchDownloads(): Download[] {
  const downloads: Download[] = [];
  async function read({ href }: HTMLAnchorElement) {
    const answer = await fetch(href);
    return { type: answer.headers.get("content-type"), bytes: new Uint8Array(await answer.arrayBuffer()) };
  }
  function hold(event: MouseEvent) {
    if (!(event.target instanceof HTMLAnchorElement) || !event.target.download) return;
    event.preventDefault();
    downloads.push({ name: event.target.download, content: read(event.target) });
  }
  document.addEventListener("click", hold);
  onTestFinished(() => document.removeEventListener("click", hold));
  return downloads;
}

/** The text of a caught file, a byte-order mark included. */
export async function textOf(download: Download | undefined): Promise<string> {
  return new TextDecoder("utf-8", { ignoreBOM: true }).decode((await download?.content)?.bytes);
}
