import { BackendError, SHORT_TIMEOUT } from "./backend-errors";
import { backendRequest } from "./backend-request";
import { deviceService } from "./device-service";

/** For what the server also takes from strangers. A device that was signed out elsewhere is one, though it still has a token. */
export async function postFromAnyone(path: string, body: object): Promise<void> {
  const call = { method: "POST", path, body, timeoutMs: SHORT_TIMEOUT } as const;
  const token = await deviceService.getToken();
  try {
    await backendRequest({ ...call, token: token ?? undefined });
  } catch (error) {
    if (!token || !(error instanceof BackendError) || error.status !== 401) throw error;
    await backendRequest(call);
  }
}
