import { asThisDevice } from "@/shell/server/as-this-device";
import { BackendError, NetworkError, SHORT_TIMEOUT } from "@/shell/server/backend-errors";
import { backendRequest } from "@/shell/server/backend-request";
import type { DeletionPreview } from "@/shell/server/device-answers";
import { deviceService } from "@/shell/server/device-service";
import { getSyncStatus } from "@/shell/status/sync-status";
import { repositories } from "@/store/repositories/repositories";
import { withSyncPaused } from "../../engine/round-tracking";
import { needsRelogin } from "../../engine/sync-texts";
import { reopenDatabase, stopAndWipe, type WipeError } from "./wipe";

export const DELETE_CONFIRM_WORD = "حذف";

const REFUSALS = ["unauthorized", "confirmation_required", "already_deleted", "deletion_failed"] as const;

export interface DeletionFailure {
  ok: false;
  error: (typeof REFUSALS)[number] | "not_registered" | "offline" | "unknown" | WipeError;
  /** What the server has said. */
  message?: string;
}

type DeletionResult<Data> = { ok: true; data: Data } | DeletionFailure;

/** The token of an account that is gone while its records still lie here: only the wipe is left to do. */
let deletedToken: string | undefined;

/** Takes the teacher's account off the server, and her records off this device. */
export const accountDeletionService = {
  /** What the server would delete. */
  async preview(): Promise<DeletionResult<DeletionPreview>> {
    const token = await deviceService.getToken();
    if (!token) return { ok: false, error: "not_registered" };
    return asThisDevice(token, (token) =>
      backendRequest({
        method: "GET",
        path: "/account/deletion-preview",
        token,
        timeoutMs: SHORT_TIMEOUT,
        answer: () => import("@/shell/server/device-answers").then((answers) => answers.deletionPreview),
      }),
    ).then(
      // Who has asked for a code to sign in again, and never typed it, would delete an account without a name.
      (data) =>
        data.hasPhone || !needsRelogin(getSyncStatus())
          ? { ok: true, data }
          : { ok: false, error: "unauthorized" },
      failureOf,
    );
  },

  /** Where the server refuses, nothing is wiped. Without an account the wipe is all there is to do. Rejects only where the local database fails. */
  deleteEverything(confirm: string, wipe = stopAndWipe): Promise<DeletionResult<true>> {
    return withSyncPaused(async () => {
      await reopenDatabase();
      // Not `getToken`: what can't be read must not count as no account.
      const token = await readToken();
      if (token && token !== deletedToken) {
        const refusal = await deleteOnServer(token, confirm);
        if (refusal && refusal.error !== "already_deleted") return refusal;
        deletedToken = await readToken();
      }
      const error = await wipe();
      return error ? { ok: false, error } : { ok: true, data: true };
    });
  },
};

async function readToken(): Promise<string | undefined> {
  return (await repositories.appSettings.getSettings())?.deviceToken;
}

function deleteOnServer(token: string, confirm: string): Promise<DeletionFailure | undefined> {
  const call = {
    method: "POST",
    path: "/account/delete",
    body: { confirm },
    timeoutMs: SHORT_TIMEOUT,
  } as const;
  return asThisDevice(token, (token) => backendRequest({ ...call, token })).then(() => undefined, failureOf);
}

function failureOf(error: unknown): DeletionFailure {
  if (error instanceof NetworkError) return { ok: false, error: "offline" };
  if (!(error instanceof BackendError)) return { ok: false, error: "unknown" };
  const code = REFUSALS.find((refusal) => refusal === error.code) ?? "unknown";
  return { ok: false, error: code, message: error.message };
}
