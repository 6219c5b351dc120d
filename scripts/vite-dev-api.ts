import { getRequestListener } from "@hono/node-server";
import type { Plugin } from "vite";

type OpenServer = typeof import("../server/server.ts").openServer;
type ReadSettings = typeof import("../server/settings.ts").readSettings;
type ListenForMedia = typeof import("../server/media/listen.ts").listenForMedia;

/**
 * While developing, the server's API answers under the same address as the pages and reloads with its files, and the
 * media have the next port.
 */
export function devServerApi(): Plugin {
  return {
    name: "dev-server-api",
    apply: "serve",
    configureServer(vite) {
      if (process.env.VITEST) return;
      let loaded: OpenServer | undefined;
      let server: ReturnType<OpenServer> | undefined;

      /** The loaded function is another one after a change; the database is then opened anew. */
      async function currentServer() {
        const openServer: OpenServer = (await vite.ssrLoadModule("/server/server.ts")).openServer;
        const readSettings: ReadSettings = (await vite.ssrLoadModule("/server/settings.ts")).readSettings;
        if (server && openServer === loaded) return server;
        server?.then((previous) => previous.close()).catch(() => {});
        loaded = openServer;
        server = openServer(readSettings());
        server.catch(() => {
          server = undefined;
        });
        return server;
      }

      async function openMedia() {
        const address = vite.httpServer?.address();
        if (typeof address !== "object" || !address) return;
        const listenForMedia: ListenForMedia = (await vite.ssrLoadModule("/server/media/listen.ts"))
          .listenForMedia;
        const readSettings: ReadSettings = (await vite.ssrLoadModule("/server/settings.ts")).readSettings;
        const port = address.port + 1;
        const media = await listenForMedia(readSettings().dataDir, port, "localhost");
        if (!media) throw new Error(`Port ${port} is in use by another program: there are no media.`);
        vite.httpServer?.once("close", media.close);
      }
      vite.httpServer?.once("listening", () => {
        openMedia().catch((error) => vite.config.logger.error(error.message));
      });

      vite.middlewares.use(async (request, response, next) => {
        if (!request.url?.startsWith("/api/")) return next();
        try {
          const { fetch } = await currentServer();
          await getRequestListener(fetch)(request, response);
        } catch (error) {
          next(error);
        }
      });
    },
  };
}
