import { NetworkError } from "./backend-errors";
import type { BackendRequestOptions, CheckedRequestOptions } from "./create-backend-request";

/**
 * One call of our server. Rejects with a `BackendError` when the server refuses, with a `NetworkError` when none can
 * be reached or its answer doesn't pass the schema. Without a schema nobody reads the answer.
 */
export function backendRequest<Answer>(options: CheckedRequestOptions<Answer>): Promise<Answer>;
export function backendRequest(options: BackendRequestOptions): Promise<unknown>;
export async function backendRequest(
  options: BackendRequestOptions & Partial<CheckedRequestOptions<unknown>>,
): Promise<unknown> {
  // The first page is shown without it. Where the network doesn't even give this script, it gives no server either.
  const { request } = await import("./create-backend-request").catch((error: Error) => {
    throw new NetworkError(error.message);
  });
  return request(options);
}
