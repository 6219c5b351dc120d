import { NetworkError } from "./backend-errors";
import type { BackendRequestOptions } from "./create-backend-request";

/**
 * One call of our server. Rejects with a `BackendError` when the server refuses, with a `NetworkError` when none can
 * be reached. The answer's form is the server's word, not checked here; an empty answer gives null.
 */
export async function backendRequest<Answer = unknown>(options: BackendRequestOptions): Promise<Answer> {
  // The first page is shown without it. Where the network doesn't even give this script, it gives no server either.
  const { request } = await import("./create-backend-request").catch((error: Error) => {
    throw new NetworkError(error.message);
  });
  return request<Answer>(options);
}
