import type { ContentManifest, DownloadTicket } from "@/content/model/content-files";
import { asThisDevice } from "@/shell/server/as-this-device";
import { BackendError, SHORT_TIMEOUT } from "@/shell/server/backend-errors";
import { backendRequest } from "@/shell/server/backend-request";
import { deviceService } from "@/shell/server/device-service";

/** What the server tells about lesson plans. The addresses that it gives are complete. */
export const contentApiService = {
  /** Null without a network, and for a device that the server doesn't take. */
  async getManifest(grade: number): Promise<ContentManifest | null> {
    try {
      let source = "";
      const manifest = await asThisDevice(await requireToken(), (token) =>
        backendRequest({
          method: "GET",
          path: `/content/manifest?grade=${grade}`,
          token,
          timeoutMs: SHORT_TIMEOUT,
          answer: () => import("./content-answers").then((answers) => answers.manifest),
          onAnswerFrom: (address) => {
            source = address;
          },
        }),
      );
      const { index } = manifest;
      return { ...manifest, index: index && { ...index, url: completeUrl(index.url, source) } };
    } catch {
      return null;
    }
  },

  async getDownloadTicket(grade: number, section: number): Promise<DownloadTicket> {
    let source = "";
    const ticket = await asThisDevice(await requireToken(), (token) =>
      backendRequest({
        method: "POST",
        path: "/content/download-url",
        body: { grade, section },
        token,
        timeoutMs: SHORT_TIMEOUT,
        answer: () => import("./content-answers").then((answers) => answers.ticket),
        onAnswerFrom: (address) => {
          source = address;
        },
      }),
    );
    return { ...ticket, url: completeUrl(ticket.url, source) };
  },
};

async function requireToken(): Promise<string> {
  const token = await deviceService.ensureRegistered();
  if (!token) throw new BackendError("offline", "اتصال به سرور برقرار نشد", 0, {});
  return token;
}

/** The server names its files relative to the call, because it doesn't know behind which proxy it stands. */
function completeUrl(url: string, source: string): string {
  return new URL(url, new URL(source, location.href)).href;
}
