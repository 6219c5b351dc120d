import { BackendError } from "./backend-errors";
import { deviceService } from "./device-service";

/**
 * Makes a call with the device's token: `asThisDevice(token, (token) => backendRequest({ …, token }))`. Where the
 * server no longer knows a device without a phone number, it registers anew and the call is made once more.
 */
export async function asThisDevice<Answer>(
  token: string,
  call: (token: string) => Promise<Answer>,
): Promise<Answer> {
  try {
    return await call(token);
  } catch (error) {
    if (!(error instanceof BackendError) || error.code !== "unauthorized") throw error;
    const next = await deviceService.replaceToken(token);
    if (!next) throw error;
    return call(next);
  }
}
