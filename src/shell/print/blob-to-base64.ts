import { arrayBufferToBase64 } from "@/platform/base64";

export async function blobToBase64(blob: Blob): Promise<string> {
  return arrayBufferToBase64(await blob.arrayBuffer());
}
