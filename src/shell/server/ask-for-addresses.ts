import { asThisDevice } from "./as-this-device";
import { backendRequest } from "./backend-request";
import type { CheckedRequestOptions } from "./create-backend-request";

/**
 * For answers that name files: the server, which may stand behind any proxy, gives their addresses relative to the
 * call, and `complete` makes them whole.
 */
export async function askForAddresses<Answer>(
  token: string,
  options: CheckedRequestOptions<Answer>,
): Promise<{ answer: Answer; complete: (address: string) => string }> {
  let source = location.href;
  const onAnswerFrom = (address: string) => {
    source = new URL(address, location.href).href;
  };
  const answer = await asThisDevice(token, (token) => backendRequest({ ...options, token, onAnswerFrom }));
  return { answer, complete: (address) => new URL(address, source).href };
}
