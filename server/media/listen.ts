import { type Fetch, listen, listenWith, type Port } from "../listen";
import { openMediaFolder } from "./first-files";
import { createMediaHost } from "./media-host";

/**
 * Answers for the application on the port and for its media on the next one, where the pages look for them. There are
 * none when another program has that port; with port 0 another pair is taken.
 */
export async function listenWithMedia(application: Fetch, dataDir: string, port: Port, host?: string) {
  await openMediaFolder(dataDir);
  for (;;) {
    const network = await listen(application, port, host);
    const next = typeof port === "number" ? network.port + 1 : { fd: port.fd + 1 };
    const media = await listenForMedia(dataDir, next, host).catch(async (error) => {
      await network.close();
      throw error;
    });
    if (media || port !== 0) {
      const close = async () => {
        await Promise.all([network.closeGently(), media?.closeGently()]);
      };
      return { port: network.port, mediaPort: media?.port, close };
    }
    await network.close();
  }
}

/** Undefined when the port isn't to be had. */
export async function listenForMedia(dataDir: string, port: Port, host?: string) {
  const mediaHost = createMediaHost(await openMediaFolder(dataDir));
  return listenWith(mediaHost, port, host).catch((error) => {
    if (error.code === "EADDRINUSE" || error.code === "ERR_SOCKET_BAD_PORT") return undefined;
    throw error;
  });
}
