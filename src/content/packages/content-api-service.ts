import type { ContentManifest, DownloadTicket } from "@/content/model/content-files";
import { askForAddresses } from "@/shell/server/ask-for-addresses";
import { BackendError, SHORT_TIMEOUT } from "@/shell/server/backend-errors";
import type { CheckedRequestOptions } from "@/shell/server/create-backend-request";
import { deviceService } from "@/shell/server/device-service";

/** What the server tells about lesson plans. */
export const contentApiService = {
  /** Null where the server can't be reached, or doesn't take this device. */
  async getManifest(grade: number): Promise<ContentManifest | null> {
    try {
      const { answer, complete } = await ask({
        method: "GET",
        path: `/content/manifest?grade=${grade}`,
        answer: () => import("./content-answers").then((answers) => answers.manifest),
      });
      return { ...answer, index: answer.index && complete(answer.index) };
    } catch {
      return null;
    }
  },

  async getDownloadTicket(grade: number, section: number): Promise<DownloadTicket> {
    const { answer, complete } = await ask({
      method: "POST",
      path: "/content/download-url",
      body: { grade, section },
      answer: () => import("./content-answers").then((answers) => answers.ticket),
    });
    return complete(answer);
  },
};

async function ask<Answer>(options: CheckedRequestOptions<Answer>) {
  const token = await deviceService.ensureRegistered();
  if (!token) throw new BackendError("offline", "اتصال به سرور برقرار نشد", 0, {});
  const { answer, complete } = await askForAddresses(token, { ...options, timeoutMs: SHORT_TIMEOUT });
  return {
    answer,
    complete: <File extends { url: string }>(file: File): File => ({ ...file, url: complete(file.url) }),
  };
}
